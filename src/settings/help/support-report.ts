/** Collects the details that support asks for, as one text that the user can send. */

import { getSocket } from '../../core/connection/socket';
import { useAuthStore } from '../../core/stores/auth-store';
import { useRealtimeStore } from '../../core/stores/realtime-store';
import { useSettingsStore } from '../../core/stores/settings-store';
import { describeWithoutSecrets } from '../../core/text/redact';
import { getCurrentLocation } from '../../platform/browser/geolocation';
import { sessionAddressText, sessionLocationText } from '../devices/session-texts';
import { fetchSessions } from '../devices/sessions-api';
import { collectEnvironmentInfo, type InfoEntry, timeZoneName } from './environment-info';
import { fetchOwnRecord } from './support-api';

const UNKNOWN = '—';

/** Details that have to be requested. They are unknown until the answer arrives, and after a failure. */
export interface SupportInfo {
  /**
   * Null until the service has answered. `describeUser` then falls back on the user in the auth
   * store.
   */
  me: Record<string, unknown> | null;
  ip: string;
  place: string;
  device: string;
  /**
   * Null means not known and is shown as a dash, while 0 means that the service listed no
   * sessions.
   */
  sessionCount: number | null;
  transport: string;
  location: string;
}

export const UNKNOWN_INFO: SupportInfo = {
  me: null,
  ip: UNKNOWN,
  place: UNKNOWN,
  device: UNKNOWN,
  sessionCount: null,
  transport: UNKNOWN,
  location: UNKNOWN,
};

/** Requests the details one after another, and reports each answer. Details that fail stay as they were. */
export async function readSupportInfo(onRead: (info: Partial<SupportInfo>) => void): Promise<void> {
  // The order matters for the waiting time. The location comes last, since the browser may first
  // ask the user for permission, and everything after it would have to wait for that answer.
  for (const read of [readMe, readSession, readTransport, readLocation]) {
    // The second argument swallows a failure of this one reading, and the loop goes on with the
    // next. An error thrown by `onRead` itself is not caught here and would end the loop.
    await read().then(onRead, () => null);
  }
}

const readMe = async (): Promise<Partial<SupportInfo>> => ({ me: await fetchOwnRecord() });

/**
 * The count refers to the list after `fetchSessions` has merged duplicates, so it can be lower
 * than the number of records of the service.
 */
async function readSession(): Promise<Partial<SupportInfo>> {
  const sessions = await fetchSessions();
  // When no session is marked as current, the first of the list stands in.
  const session = sessions.find(({ current }) => current) ?? sessions[0];
  // Only the count is reported here. Address, place and device keep their dashes.
  if (!session) return { sessionCount: 0 };
  return {
    sessionCount: sessions.length,
    ip: sessionAddressText(session) || UNKNOWN,
    place: sessionLocationText(session) || UNKNOWN,
    device: session.deviceName || UNKNOWN,
  };
}

/**
 * Being async, it turns an error from `getSocket` into a rejection, which the loop above can skip.
 * A socket without a transport reads "нет".
 */
const readTransport = async (): Promise<Partial<SupportInfo>> => ({ transport: getSocket().transport ?? 'нет' });

/**
 * Handles its own failures, unlike the other readings: the entry then says why there is no
 * position instead of keeping the dash.
 */
async function readLocation(): Promise<Partial<SupportInfo>> {
  try {
    const { lat, lng, accuracy } = await getCurrentLocation();
    // An accuracy of 12.4 becomes " (±12м)". A missing or zero accuracy adds nothing.
    const reach = accuracy ? ` (±${Math.round(accuracy)}м)` : '';
    return { location: `${lat.toFixed(5)}, ${lng.toFixed(5)}${reach}` };
  } catch (error) {
    // Only this message stands for a device without geolocation. Every other error is shown as
    // missing access.
    const isMissing = error instanceof Error && error.message === 'geolocation_unavailable';
    return { location: isMissing ? 'Недоступна' : 'Нет доступа' };
  }
}

/** The entries of the panel, in their order. */
export function listSupportInfo(info: SupportInfo, version: string): InfoEntry[] {
  // The account and the connection are read from the stores at the moment of the call, without a
  // subscription. They are as fresh as the last render of the panel.
  return [
    { label: 'Аккаунт ID', value: useAuthStore.getState().user?.id || UNKNOWN },
    { label: 'WebSocket', value: `${connectionText()} · ${info.transport}` },
    { label: 'IP-адрес', value: info.ip },
    { label: 'Город/страна', value: info.place },
    { label: 'Устройство (сессия)', value: info.device },
    { label: 'Активных сессий', value: String(info.sessionCount ?? UNKNOWN) },
    { label: 'Геопозиция', value: info.location },
    ...collectEnvironmentInfo(version),
  ];
}

/** The user record of the service, or else that of the app. */
export const describeUser = ({ me }: SupportInfo): string =>
  describeWithoutSecrets(me ?? useAuthStore.getState().user ?? {});

/**
 * Builds the text at the moment of copying, so the date, window and connection are current, while
 * `info` holds what has arrived so far. Empty strings in the list become blank lines between the
 * parts. Settings and user record go through `describeWithoutSecrets` before they are added.
 * Version and build stand on separate lines here, whereas the panel shows them joined.
 */
export function buildSupportReport(info: SupportInfo, { version, build }: { version: string; build: string }): string {
  const { user } = useAuthStore.getState();
  return [
    '=== ТЕХНИЧЕСКАЯ ИНФОРМАЦИЯ ТАВО.ЧАТ ===',
    `Дата: ${new Date().toLocaleString('ru-RU')} (${timeZoneName()})`,
    `Версия приложения: ${version}`,
    `Код сборки: ${build || UNKNOWN}`,
    '',
    '--- Аккаунт ---',
    `ID: ${user?.id || UNKNOWN}`,
    `Имя: ${user?.name || UNKNOWN}`,
    `Сессий активно: ${info.sessionCount ?? UNKNOWN}`,
    '',
    '--- Соединение ---',
    `WebSocket: ${connectionText()} (${info.transport})`,
    `IP-адрес: ${info.ip}`,
    `Город/страна: ${info.place}`,
    `Устройство (сессия): ${info.device}`,
    `Геопозиция: ${info.location}`,
    '',
    '--- Окружение ---',
    ...collectEnvironmentInfo(version).map(({ label, value }) => `${label}: ${value}`),
    '',
    '--- Настройки ---',
    describeWithoutSecrets(useSettingsStore.getState().settings ?? {}),
    '',
    '--- Пользователь (ответ chat/me) ---',
    describeUser(info),
  ].join('\n');
}

/**
 * Used by both the panel and the report, so that they word the state alike.
 */
const connectionText = (): string => (useRealtimeStore.getState().connected ? 'подключено' : 'отключено');
