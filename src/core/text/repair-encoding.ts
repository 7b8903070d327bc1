import { toText } from './values';

const MAX_PASSES = 2;

/**
 * Repairs Russian text whose UTF-8 bytes were read as Windows-1251, once or twice: "РџСЂРёРІРµС‚" becomes "Привет". All
 * other texts stay unchanged.
 */
export function repairMisdecodedText(text: string): string {
  if (count(text, BROKEN_SEQUENCES) === 0) return text;
  let best = text;
  let decoded: string | null = text;
  // After the first of two passes, the text may look worse than before.
  for (let pass = 0; pass < MAX_PASSES && decoded; pass += 1) {
    decoded = decodeUtf8(decoded);
    if (decoded && isMoreReadable(decoded, best)) best = decoded;
  }
  return best;
}

/** Reads a text that a user has written. */
export function readWrittenText(value: unknown): string | undefined {
  const text = toText(value);
  return text && repairMisdecodedText(text);
}

function isMoreReadable(text: string, other: string): boolean {
  const fewerBroken = count(other, BROKEN_SEQUENCES) - count(text, BROKEN_SEQUENCES);
  return fewerBroken > 0 || (fewerBroken === 0 && count(text, RUSSIAN_LETTERS) > count(other, RUSSIAN_LETTERS));
}

const BROKEN_SEQUENCES =
  /[\u0420\u0421][\u0400-\u04FF]|\u0440\u045F|\u0420\u2019[\u0412\u00AB\u00BB\u00B7]|[\u00D0\u00D1\u00C3\u00C2]/g;
const RUSSIAN_LETTERS = /[А-яЁё]/g;

const count = (text: string, pattern: RegExp): number => text.match(pattern)?.length ?? 0;

function decodeUtf8(text: string): string | null {
  const bytes = toWindows1251(text);
  if (!bytes) return null;
  try {
    const decoded = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes);
    return decoded.includes('\uFFFD') ? null : decoded;
  } catch {
    return null; // The bytes are not UTF-8, so the text was correct.
  }
}

/** The bytes of a text, or null if they cannot be UTF-8. In correct Russian text, the first word already shows that. */
function toWindows1251(text: string): Uint8Array<ArrayBuffer> | null {
  const bytes = new Uint8Array(text.length);
  let missing = 0;
  for (let index = 0; index < text.length; index += 1) {
    const code = text.charCodeAt(index);
    const byte = code < 0x80 ? code : windows1251Bytes().get(code);
    if (byte === undefined) return null;
    const isContinuation = byte >= 0x80 && byte < 0xc0;
    if (isContinuation !== missing > 0) return null;
    missing = isContinuation ? missing - 1 : continuationsAfter(byte);
    bytes[index] = byte;
  }
  return bytes;
}

function continuationsAfter(lead: number): number {
  if (lead < 0xc0) return 0;
  if (lead < 0xe0) return 1;
  return lead < 0xf0 ? 2 : 3;
}

let byteByCode: Map<number, number> | undefined;

function windows1251Bytes(): Map<number, number> {
  if (byteByCode) return byteByCode;
  const upperHalf = Array.from({ length: 128 }, (_, index) => index + 128);
  const letters = new TextDecoder('windows-1251').decode(Uint8Array.from(upperHalf));
  byteByCode = new Map(upperHalf.map((byte, index) => [letters.charCodeAt(index), byte]));
  for (let code = 0xa4; code <= 0xb7; code += 1) byteByCode.set(code, code);
  return byteByCode;
}
