/** Finds out what a scanned code contains, and which actions are possible. */

import { showAddress } from '../../core/text/web-address';
import { normalizePairingCode, parseQrLoginPayload } from '../qr/pairing-code';
import type { QrLoginRequest } from '../qr/qr-login-api';
import {
  clipText,
  type ContactCard,
  parseMeCardPayload,
  parseVCardPayload,
  parseVEventPayload,
  parseWifiPayload,
} from './card-parsers';

/**
 * The keys define `ScanAction`, so a new entry here also needs a case in `runScanAction`.
 */
export const SCAN_ACTION_LABELS = {
  'open-url': 'Открыть',
  call: 'Позвонить',
  email: 'Написать',
  sms: 'Отправить SMS',
  map: 'Открыть на карте',
  'copy-password': 'Скопировать пароль',
  login: 'Войти в аккаунт',
  approve: 'Подтвердить вход',
  'pairing-code': 'Войти по коду',
  copy: 'Скопировать',
  share: 'Поделиться',
};

export type ScanAction = keyof typeof SCAN_ACTION_LABELS;

/** Not "approve": nothing should urge the user to let another device in. */
export const PRIMARY_SCAN_ACTIONS: readonly ScanAction[] = ['login', 'pairing-code', 'open-url'];

interface ScanField {
  label: string;
  value: string;
}

export interface ScanResult {
  kind:
    | 'qr-login'
    | 'pairing-code'
    | 'url'
    | 'wifi'
    | 'tel'
    | 'mailto'
    | 'sms'
    | 'geo'
    | 'vcard'
    | 'mecard'
    | 'calendar'
    | 'json'
    | 'text';
  /** The scanned text. */
  raw: string;
  title: string;
  description?: string;
  /**
   * Left out when no field has a value. The card tests only whether the list exists, so an empty
   * array would draw an empty list.
   */
  fields?: ScanField[];
  /** In the order of their buttons. */
  actions: ScanAction[];
  /** Values that the actions need. */
  meta?: Record<string, string>;
  /** The device that asks to be signed in, once it is known. */
  request?: QrLoginRequest;
}

/**
 * What a single reader returns. Its fields are pairs that may have empty values, and its actions
 * are only those special to the kind; `classifyScanPayload` completes both.
 */
type Finding = Omit<ScanResult, 'raw' | 'fields' | 'actions'> & {
  fields?: [label: string, value: string][];
  actions?: ScanAction[];
};

export function classifyScanPayload(text: string): ScanResult {
  // The readers anchor their patterns at the start of the text, so leading spaces would hide the
  // kind. `useScanResult` also compares this trimmed text to match later updates to the shown
  // code.
  const raw = text.trim();
  const { fields = [], actions = [], ...finding } = findKind(raw);
  // Readers may list every field they know, because empty ones are dropped here. "S:Кафе;" yields
  // four pairs, but the empty password and the empty hidden flag go, which leaves the name and
  // "Без пароля".
  const filled = fields.filter(([, value]) => value).map(([label, value]) => ({ label, value }));
  return {
    ...finding,
    raw,
    ...(filled.length > 0 && { fields: filled }),
    actions: [...actions, 'copy', 'share'],
  };
}

/** The order matters: codes of this app may also look like other kinds. */
function findKind(text: string): Finding {
  // A reader returns null for a text that is not its kind, and the first finding wins. The plain
  // text at the end accepts whatever is left, so there is always a result. Its description is cut
  // to 500 characters, while the field keeps the full text.
  return (
    readSignIn(text) ??
    readAddress(text) ??
    readContact('vcard', parseVCardPayload(text)) ??
    readContact('mecard', parseMeCardPayload(text)) ??
    readEvent(text) ??
    readJson(text) ?? {
      kind: 'text',
      title: 'Текст',
      description: clipText(text, 500) || 'Пустой код',
      fields: [['Текст', text]],
    }
  );
}

function readSignIn(text: string): Finding | null {
  const payload = parseQrLoginPayload(text);
  if (payload) {
    // The mode decides which device gets signed in: 'login' signs in this one, while the other
    // case lets this one approve another. `runScanAction` then uses the raw text for 'login' and
    // `meta.requestId` for 'approve'.
    const isLogin = payload.mode === 'login';
    return {
      kind: 'qr-login',
      title: isLogin ? 'Вход в Таво.Чат' : 'Подтверждение входа',
      description: isLogin
        ? 'QR-код входа с авторизованного устройства. Сканирование войдёт в аккаунт на этом устройстве.'
        : 'Код создан на другом устройстве для входа. Подтвердите его, чтобы разрешить вход.',
      actions: [isLogin ? 'login' : 'approve'],
      meta: { mode: payload.mode, requestId: payload.requestId, verifier: payload.verifier ?? '' },
    };
  }
  // Tried only after the login link. The normalized form goes into both the field and `meta`, so
  // the user sees the same code that is sent.
  const code = normalizePairingCode(text);
  if (!code) return null;
  return {
    kind: 'pairing-code',
    title: 'Код входа Таво.Чат',
    description: 'Парный код входа, созданный на авторизованном устройстве.',
    fields: [['Код', code]],
    actions: ['pairing-code'],
    meta: { code },
  };
}

function readAddress(text: string): Finding | null {
  if (/^https?:\/\//i.test(text)) {
    return { kind: 'url', title: 'Ссылка', description: clipText(showAddress(text), 160), actions: ['open-url'] };
  }
  // Must come after the link check. The "WIFI:" prefix is optional, so a link that contains ";S:x"
  // would otherwise be read as a network.
  const wifi = readWifi(text);
  if (wifi) return wifi;

  // Without a match both parts fall back to empty strings, and the switch goes on to `readPoint`.
  const [, scheme = '', rest = ''] = /^(tel|mailto|sms):(.*)$/is.exec(text) ?? [];
  const recipient = rest.replace(/\?.*$/s, '');
  switch (scheme.toLowerCase()) {
    case 'tel':
      return { kind: 'tel', title: 'Телефон', description: rest, fields: [['Номер', rest]], actions: ['call'] };
    case 'mailto':
      return {
        kind: 'mailto',
        title: 'Электронная почта',
        description: recipient,
        fields: [['Адрес', recipient]],
        actions: ['email'],
      };
    case 'sms':
      return {
        kind: 'sms',
        title: 'SMS',
        description: recipient || 'Сообщение',
        fields: [['Номер', recipient]],
        actions: ['sms'],
      };
    default:
      return readPoint(text);
  }
}

function readWifi(text: string): Finding | null {
  const wifi = parseWifiPayload(text);
  if (!wifi) return null;
  const { ssid, security, password, hidden } = wifi;
  // An empty network name is possible, since the parser only rejects a missing one. The password,
  // not the encryption type, decides whether 'copy-password' is offered.
  return {
    kind: 'wifi',
    title: `Wi-Fi: ${ssid || 'сеть'}`,
    description: password ? `Подключение к сети «${ssid}»` : `Открытая сеть «${ssid}»`,
    fields: [
      ['Сеть (SSID)', ssid],
      ['Защита', security === 'NOPASS' ? 'Без пароля' : security],
      ['Пароль', password],
      ['Скрытая сеть', hidden ? 'Да' : ''],
    ],
    actions: password ? ['copy-password'] : [],
    meta: { ssid, password, security },
  };
}

function readPoint(text: string): Finding | null {
  // The pattern has no end anchor, so whatever follows the two numbers is ignored:
  // "geo:-59.93,30.31?z=12" gives "-59.93" and "30.31". Both stay strings, exactly as scanned.
  const [, lat, lng] = /^geo:([\d.-]+),([\d.-]+)/i.exec(text) ?? [];
  if (!lat || !lng) return null;
  return {
    kind: 'geo',
    title: 'Геолокация',
    description: `Широта ${lat}, долгота ${lng}`,
    fields: [
      ['Широта', lat],
      ['Долгота', lng],
    ],
    actions: ['map'],
    meta: { lat, lng },
  };
}

/**
 * Takes the parsed card, so both contact formats share one layout. A null card passes through and
 * lets `findKind` try the next reader. Each phone and e-mail gets its own row, and the only
 * buttons are the general 'copy' and 'share'.
 */
function readContact(kind: 'vcard' | 'mecard', card: ContactCard | null): Finding | null {
  if (!card) return null;
  return {
    kind,
    title: 'Контакт',
    description: card.name || 'Визитная карточка',
    fields: [
      ['Имя', card.name],
      ['Организация', card.org],
      ['Должность', card.title],
      ...card.phones.map((phone): [string, string] => ['Телефон', phone]),
      ...card.emails.map((email): [string, string] => ['E-mail', email]),
      ['Сайт', card.url],
      ['Заметка', card.note],
    ],
  };
}

function readEvent(text: string): Finding | null {
  const event = parseVEventPayload(text);
  if (!event) return null;
  // Start and end are shown as they stand in the code, without conversion to a local date.
  return {
    kind: 'calendar',
    title: 'Событие',
    description: event.summary || 'Событие календаря',
    fields: [
      ['Событие', event.summary],
      ['Место', event.location],
      ['Начало', event.start],
      ['Конец', event.end],
      ['Описание', event.description],
    ],
  };
}

function readJson(text: string): Finding | null {
  // Only arrays and objects count as JSON. A bare "123" or "true" would parse too, but should stay
  // text. This check also makes the cast to `object` below hold, because such a text cannot parse
  // to null or a primitive.
  if (!/^[[{]/.test(text)) return null;
  try {
    const value = JSON.parse(text) as object;
    return {
      kind: 'json',
      title: Array.isArray(value) ? `Массив из ${value.length} элементов` : `JSON: ${listKeys(value)}`,
      description: clipText(text, 160),
      fields: [['Содержимое', JSON.stringify(value, null, 2)]],
    };
  } catch {
    return null; // The text only looks like JSON.
  }
}

function listKeys(value: object): string {
  const keys = Object.keys(value);
  // Names at most four keys: five keys a to e give "a, b, c, d…", while exactly four get no
  // ellipsis.
  return keys.slice(0, 4).join(', ') + (keys.length > 4 ? '…' : '');
}
