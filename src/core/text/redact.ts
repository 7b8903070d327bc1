/** Removes secrets and messages from the journals and reports. */

const REDACTED = '[redacted]';
export const MESSAGE_OMITTED = '[message body omitted]';
const SOCKET_TEXT_LIMIT = 1200;
const MAX_DEPTH = 6;
const MAX_ITEMS = 30;

const BEARER = /\bBearer [\w.~+/=-]+/gi;
const TOKEN_VALUE = /((?:token|password|secret)=)[^;&\s]+/gi;
/** A field in a JSON text. The text may be cut off or stand among other text. */
const SECRET_FIELD = /("[\w-]*(?:token|password|secret|hash|verifier)"\s*:\s*")(?:[^"\\]|\\.)*/gi;
/** Confirmation codes that people receive. Error codes are words or shorter numbers. */
const CODE_VALUE = /(code"?\s*[=:]\s*"?)\d{4,8}\b/gi;
const ONE_TIME_CODE = /^\d{4,8}$/;
const SECRET_PARAMETER = /([?&](?:signature|sig|expires|X-Amz-[\w-]*)=)[^&\s]+/gi;

const SECRET_NAME =
  /authorization|cookie|password|secret|verifier|credential|pairing|hash(?!tag)|tavtoken|(?:access|refresh)[_-]?token|token$|(?:^|[_-])token[_-]/i;
const SECRET_PARAMETER_NAME = /signature|sig|expires|x-amz|key/i;
const MEDIA_PATH = /\/(?:media|file|uploads|storage|attachments|download)/i;

const BODY_NAMES = new Set(['text', 'caption', 'message', 'content', 'transcription']);
/** Fields with these names may also hold records. Only texts are left out; a record keeps its structure. */
const BODY_TEXT_NAMES = new Set(['body', 'preview', 'draft', 'quote', 'replyquote']);
const LIST_NAMES = new Set(['attachments', 'files', 'file']);

/** The text without tokens, signatures and other secrets, cut to `limit` characters. */
export function redactSecrets(text: string, limit: number): string {
  const masked = text
    .replace(BEARER, `Bearer ${REDACTED}`)
    .replace(SECRET_FIELD, `$1${REDACTED}`)
    .replace(CODE_VALUE, `$1${REDACTED}`)
    .replace(TOKEN_VALUE, `$1${REDACTED}`)
    .replace(SECRET_PARAMETER, `$1${REDACTED}`);
  return masked.length > limit ? `${masked.slice(0, limit)}... [truncated]` : masked;
}

export const scrubLogText = (text: string): string => redactSecrets(text, SOCKET_TEXT_LIMIT);

/** Whether a field holds a password, a token, a one-time code or another secret. */
export const isSecretField = (name: string, value: unknown): boolean =>
  SECRET_NAME.test(name) || (/code$/i.test(name) && ONE_TIME_CODE.test(String(value)));

/** Whether a field holds a text that a user has written. */
export const isMessageText = (name: string, value: unknown): boolean =>
  typeof value === 'string' && (BODY_NAMES.has(name.toLowerCase()) || BODY_TEXT_NAMES.has(name.toLowerCase()));

/** A record as JSON for people to read and copy, without its secrets. */
export const describeWithoutSecrets = (value: unknown): string =>
  JSON.stringify(value, (name, content: unknown) => (isSecretField(name, content) ? REDACTED : content), 2) ?? '';

/**
 * An address without the secrets in its query. On media paths the whole query is removed, because it is a signature.
 * Addresses without a host stay without one.
 */
export function redactUrl(address: string, limit = SOCKET_TEXT_LIMIT): string {
  if (!URL.canParse(address, location.href)) return redactSecrets(address, limit);
  const url = new URL(address, location.href);
  if (MEDIA_PATH.test(url.pathname)) url.search = '';
  for (const [name, value] of new URLSearchParams(url.search)) {
    if (isSecretField(name, value) || SECRET_PARAMETER_NAME.test(name)) url.searchParams.set(name, REDACTED);
  }
  return address.startsWith('/') ? url.href.replace(location.origin, '') : redactSecrets(url.href, limit);
}

/** A payload as the socket journal keeps it: its structure, without secrets, messages and long lists. */
export function sanitizeLogPayload(value: unknown, name = '', depth = 0): unknown {
  if (depth > MAX_DEPTH) return '[max depth]';
  if (typeof value === 'string') return sanitizeText(value, name);
  if (value === null || value === undefined || typeof value === 'number' || typeof value === 'boolean') return value;
  if (typeof value !== 'object') return String(value);

  const binary = describeBinary(value);
  if (binary) return binary;
  if (Array.isArray(value)) {
    if (LIST_NAMES.has(name.toLowerCase())) return `[${value.length} item(s) omitted]`;
    return value.slice(0, MAX_ITEMS).map((item) => sanitizeLogPayload(item, name, depth + 1));
  }
  return Object.fromEntries(
    Object.entries(value).map(([field, content]) => [field, sanitizeField(field, content, depth + 1)]),
  );
}

function sanitizeField(name: string, value: unknown, depth: number): unknown {
  if (isSecretField(name, value)) return REDACTED;
  if (BODY_NAMES.has(name.toLowerCase())) return MESSAGE_OMITTED;
  return sanitizeLogPayload(value, name, depth);
}

function sanitizeText(text: string, name: string): string {
  const key = name.toLowerCase();
  if (BODY_NAMES.has(key) || BODY_TEXT_NAMES.has(key)) return MESSAGE_OMITTED;
  const isAddress = /^(?:https?:|blob:|data:|\/)/i.test(text) || (/url|media/i.test(name) && /[/?]/.test(text));
  return isAddress ? redactUrl(text) : scrubLogText(text);
}

function describeBinary(value: object): string | null {
  if (value instanceof Blob) return `[Blob ${value.type || 'unknown'} ${value.size} bytes]`;
  if (value instanceof ArrayBuffer) return `[ArrayBuffer ${value.byteLength} bytes]`;
  if (ArrayBuffer.isView(value)) return `[${value.constructor.name} ${value.byteLength} bytes]`;
  return null;
}
