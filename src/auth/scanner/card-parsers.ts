/** Readers for QR codes that are no links: Wi-Fi access, contact cards and calendar events. */

interface WifiAccess {
  ssid: string;
  /** The type of encryption. "NOPASS" means none. */
  security: string;
  password: string;
  hidden: boolean;
}

export interface ContactCard {
  name: string;
  phones: string[];
  emails: string[];
  org: string;
  title: string;
  url: string;
  note: string;
}

interface CalendarEvent {
  summary: string;
  location: string;
  start: string;
  end: string;
  description: string;
}

/** Reads "WIFI:S:home;T:WPA;P:secret;;", also without "WIFI:". */
export function parseWifiPayload(text: string): WifiAccess | null {
  const fields = readFields(text.replace(/^WIFI:/i, ''));
  const ssid = fields.get('S')?.at(-1);
  if (ssid === undefined) return null;
  return {
    ssid,
    security: fields.get('T')?.at(-1)?.toUpperCase() || 'NOPASS',
    password: fields.get('P')?.at(-1) ?? '',
    hidden: fields.get('H')?.at(-1)?.toLowerCase() === 'true',
  };
}

export function parseVCardPayload(text: string): ContactCard | null {
  const lines = unfoldCardLines(text);
  if (!lines.some((line) => /^\s*BEGIN\s*:\s*VCARD\s*$/i.test(line))) return null;
  const first = (property: string) => cardPropertyValues(lines, property)[0] ?? '';
  const [family = '', given = ''] = first('N').split(';');
  return {
    name: first('FN') || [given.trim(), family.trim()].filter(Boolean).join(' '),
    phones: cardPropertyValues(lines, 'TEL'),
    emails: cardPropertyValues(lines, 'EMAIL'),
    org: first('ORG'),
    title: first('TITLE'),
    url: first('URL'),
    note: first('NOTE'),
  };
}

/** Reads "MECARD:N:Иванов Иван;TEL:+7…;;". */
export function parseMeCardPayload(text: string): ContactCard | null {
  if (!/^MECARD:/i.test(text)) return null;
  const fields = readFields(text.slice('MECARD:'.length));
  const first = (key: string) => fields.get(key)?.[0]?.trim() ?? '';
  const listOf = (value: string) => (value ? [value] : []);
  return {
    name: first('N'),
    phones: listOf(first('TEL')),
    emails: listOf(first('EMAIL')),
    org: '',
    title: '',
    url: first('URL'),
    note: first('NOTE'),
  };
}

export function parseVEventPayload(text: string): CalendarEvent | null {
  const lines = unfoldCardLines(text);
  if (!lines.some((line) => /^\s*BEGIN\s*:\s*VEVENT\s*$/i.test(line))) return null;
  const first = (property: string) => {
    const line = lines.find((one) => startsProperty(one, property));
    return line ? valueOf(line).trim() : '';
  };
  return {
    summary: first('SUMMARY'),
    location: first('LOCATION'),
    start: first('DTSTART'),
    end: first('DTEND'),
    description: first('DESCRIPTION'),
  };
}

/** Puts the text on one line and cuts it to the limit. */
export function clipText(text: string, limit: number): string {
  const line = text.replace(/\s+/g, ' ').trim();
  return line.length > limit ? `${line.slice(0, limit)}…` : line;
}

/** Cards break long lines. Each continuation begins with a space. */
const unfoldCardLines = (text: string): string[] => text.replace(/\r?\n[ \t]/g, '').split(/\r?\n|\r/);

/** All non-empty values of a property, including those with parameters such as "TEL;TYPE=CELL:+7…". */
function cardPropertyValues(lines: readonly string[], property: string): string[] {
  return lines
    .filter((line) => startsProperty(line, property))
    .map((line) => (/^[^:]*quoted-printable/i.test(line) ? decodeQuotedPrintable(valueOf(line)) : valueOf(line)))
    .map((value) => value.trim())
    .filter(Boolean);
}

/** Decodes "=D0=90" to "А". A text that cannot be decoded stays unchanged. */
function decodeQuotedPrintable(text: string): string {
  try {
    const bytes = text.replace(/=+$/, '').replaceAll('%', '%25');
    return decodeURIComponent(bytes.replace(/=([\dA-F]{2})/gi, '%$1'));
  } catch {
    return text;
  }
}

/** Reads the fields "KEY:value" between semicolons. A backslash escapes the next character. */
function readFields(text: string): Map<string, string[]> {
  const fields = new Map<string, string[]>();
  for (const [field] of text.matchAll(/(?:\\.|[^;\\])+/gs)) {
    const colon = field.indexOf(':');
    const key = field.slice(0, Math.max(0, colon)).trim().toUpperCase();
    const value = field.slice(colon + 1).replace(/\\(.)/gs, '$1');
    if (key) fields.set(key, [...(fields.get(key) ?? []), value]);
  }
  return fields;
}

const startsProperty = (line: string, property: string): boolean =>
  line.slice(0, property.length).toUpperCase() === property && /[:;]/.test(line.charAt(property.length));

const valueOf = (line: string): string => line.slice(line.indexOf(':') + 1);
