/** Takes secrets and messages out of what the journals and reports keep. */

const REDACTED = '[redacted]';
const SOCKET_TEXT_LIMIT = 1200;
const MAX_DEPTH = 6;
const MAX_ITEMS = 30;

const BEARER = /\bBearer [\w.~+/=-]+/gi;
const TOKEN_VALUE = /(token=)[^;&\s]+/gi;
/** A field of a JSON text, also of one that is cut off or stands among other text. */
const SECRET_FIELD = /("[\w-]*(?:token|password|secret)"\s*:\s*")(?:[^"\\]|\\.)*/gi;
const SECRET_PARAMETER = /([?&](?:signature|sig|expires|X-Amz-[\w-]*)=)[^&\s]+/gi;

const SECRET_NAME =
  /authorization|cookie|password|secret|tavtoken|(?:access|refresh)[_-]?token|token$|(?:^|[_-])token[_-]/i;
const SECRET_PARAMETER_NAME = /signature|sig|expires|x-amz|key/i;
const MEDIA_PATH = /\/(?:media|file|uploads|storage|attachments|download)/i;

const BODY_NAMES = new Set(['text', 'caption', 'message', 'content', 'transcription']);
/** Names that also stand for records: those keep their structure, and only texts are left out. */
const BODY_TEXT_NAMES = new Set(['body', 'preview', 'draft', 'quote', 'replyquote']);
const LIST_NAMES = new Set(['attachments', 'files', 'file']);

/** The text without tokens, signatures and the like, cut to a length. */
export function redactSecrets(text: string, limit: number): string {
  const masked = text
    .replace(BEARER, `Bearer ${REDACTED}`)
    .replace(SECRET_FIELD, `$1${REDACTED}`)
    .replace(TOKEN_VALUE, `$1${REDACTED}`)
    .replace(SECRET_PARAMETER, `$1${REDACTED}`);
  return masked.length > limit ? `${masked.slice(0, limit)}... [truncated]` : masked;
}

export const scrubLogText = (text: string): string => redactSecrets(text, SOCKET_TEXT_LIMIT);

/** Whether a field of this name holds a password, a token or another secret. */
export const isSecretName = (name: string): boolean => SECRET_NAME.test(name);

/**
 * An address without the secrets in its query; on media paths, where the whole query is a signature, without any.
 * Addresses of the own page stay as short as they were given.
 */
export function redactUrl(address: string, limit = SOCKET_TEXT_LIMIT): string {
  const page = typeof location === 'undefined' ? 'http://localhost' : location.href;
  if (!URL.canParse(address, page)) return redactSecrets(address, limit);
  const url = new URL(address, page);
  if (MEDIA_PATH.test(url.pathname)) url.search = '';
  for (const name of new Set(url.searchParams.keys())) {
    if (isSecretName(name) || SECRET_PARAMETER_NAME.test(name)) url.searchParams.set(name, REDACTED);
  }
  return address.startsWith('/') ? url.href.replace(new URL(page).origin, '') : redactSecrets(url.href, limit);
}

/** What the socket journal keeps of a payload: its structure, without secrets, messages and long lists. */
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
  if (isSecretName(name)) return REDACTED;
  if (BODY_NAMES.has(name.toLowerCase())) return '[message body omitted]';
  return sanitizeLogPayload(value, name, depth);
}

function sanitizeText(text: string, name: string): string {
  const key = name.toLowerCase();
  if (BODY_NAMES.has(key) || BODY_TEXT_NAMES.has(key)) return '[message body omitted]';
  const isAddress = /^(?:https?:|blob:|data:|\/)/i.test(text) || (/url|media/i.test(name) && /[/?]/.test(text));
  return isAddress ? redactUrl(text) : scrubLogText(text);
}

function describeBinary(value: object): string | null {
  if (value instanceof Blob) return `[Blob ${value.type || 'unknown'} ${value.size} bytes]`;
  if (value instanceof ArrayBuffer) return `[ArrayBuffer ${value.byteLength} bytes]`;
  if (ArrayBuffer.isView(value)) return `[${value.constructor.name} ${value.byteLength} bytes]`;
  return null;
}
