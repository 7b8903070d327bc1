/** Finds the code blocks, the underlined parts and the hidden parts of a message's text. */

interface TextSegment {
  type: 'text' | 'code' | 'underline' | 'spoiler';
  value: string;
  /** For code: the text after the opening fence. */
  language?: string;
}

/**
 * Only this many characters are formatted. Real messages rarely have more, and a malicious text cannot block the page.
 */
const MAX_FORMATTED_LENGTH = 10_000;

/** The code blocks of a text and the parts between them. The end of a very long text is not among them. */
export function readSegments(text: string): TextSegment[] {
  const segments = splitCodeFences(text.slice(0, formattedLength(text)));
  return segments.map((segment, index) => {
    // A code block has its own lines, so the line break after it is dropped.
    const isBehindCode = segment.type !== 'code' && segments[index - 1]?.type === 'code';
    return isBehindCode ? { ...segment, value: segment.value.replace(/^\n/, '') } : segment;
  });
}

/** Ends with a word, if there is one. */
const PIECE = /[^]{0,999}\s|[^]{1,1000}/gu;

/** A browser needs many times longer to break one long run of text into lines than all its pieces. */
export const splitLongText = (text: string): string[] => text.match(PIECE) ?? [];

/** How much of a text is formatted. The rest begins with a new word. */
export function formattedLength(text: string): number {
  if (text.length <= MAX_FORMATTED_LENGTH) return text.length;
  const lastBlank = Math.max(...[' ', '\n'].map((blank) => text.lastIndexOf(blank, MAX_FORMATTED_LENGTH - 1)));
  return lastBlank + 1 || MAX_FORMATTED_LENGTH;
}

const CODE_FENCE = /```(?:([^\n`]*)\n)?([\s\S]*?)```/g;
/** Each block has a header and a button. Thousands of them would block the page. Real messages have a few. */
const MAX_CODE_BLOCKS = 100;

export function splitCodeFences(text: string): TextSegment[] {
  const segments: TextSegment[] = [];
  let end = 0;
  let left = MAX_CODE_BLOCKS;
  for (const { 0: fence, 1: language = '', 2: code = '', index } of text.matchAll(CODE_FENCE)) {
    if (left === 0) break;
    left -= 1;
    if (index > end) segments.push({ type: 'text', value: text.slice(end, index) });
    segments.push({ type: 'code', value: code.replace(/\n$/, ''), language: language.trim() });
    end = index + fence.length;
  }
  if (end < text.length || segments.length === 0) segments.push({ type: 'text', value: text.slice(end) });
  return segments;
}

const MARKERS = { __: 'underline', '||': 'spoiler' } as const;
type Marker = keyof typeof MARKERS;
export const MARKER_LENGTH = 2;

/** The underlined and hidden parts of a text by the position of their first marker. */
export function findMarkedParts(text: string): ReadonlyMap<number, TextSegment> {
  const parts = new Map<number, TextSegment>();
  let position = 0;
  for (const part of splitUnderlineSpoiler(text)) {
    if (part.type !== 'text') parts.set(position, part);
    position += part.value.length + (part.type === 'text' ? 0 : 2 * MARKER_LENGTH);
  }
  return parts;
}

/** Text between "__" is underlined, text between "||" is hidden. The markers cannot be nested. */
export function splitUnderlineSpoiler(text: string): TextSegment[] {
  const segments: TextSegment[] = [];
  const masked = maskFalseMarkers(text);
  const searches = { __: searchForward(masked, '__'), '||': searchForward(masked, '||') };
  const unclosed = new Set<Marker>();
  let plainStart = 0;
  let position = 0;

  const firstOpening = () =>
    (['__', '||'] as const)
      .map((marker) => ({ marker, start: searches[marker](position) }))
      .toSorted((a, b) => a.start - b.start)
      .find(({ marker, start }) => start < text.length && isFormatMarkerBoundary(masked, start, marker, true));

  for (let opening = firstOpening(); opening; opening = firstOpening()) {
    const { marker, start } = opening;
    position = start + marker.length;
    const close = unclosed.has(marker) ? -1 : findClosingMarker(masked, marker, position);
    // Later markers of this kind have no end either. Without this note, each of them would search the whole text again.
    if (close === -1) unclosed.add(marker);
    if (close <= position) continue;

    if (start > plainStart) segments.push({ type: 'text', value: text.slice(plainStart, start) });
    segments.push({ type: MARKERS[marker], value: text.slice(position, close) });
    position = close + marker.length;
    plainStart = position;
  }
  if (plainStart < text.length) segments.push({ type: 'text', value: text.slice(plainStart) });
  return segments;
}

/**
 * Whether a marker stands at the edge of a word. An opening marker needs text right after it, a closing one right
 * before it.
 */
function isFormatMarkerBoundary(text: string, position: number, marker: string, opening: boolean): boolean {
  const before = text.charAt(position - 1);
  const after = text.charAt(position + marker.length);
  const [inside, outside] = opening ? [after, before] : [before, after];
  return /\S/.test(inside) && !/\w/.test(outside);
}

function findClosingMarker(text: string, marker: string, from: number): number {
  let position = text.indexOf(marker, from);
  while (position !== -1 && !isFormatMarkerBoundary(text, position, marker, false)) {
    position = text.indexOf(marker, position + marker.length);
  }
  return position;
}

/**
 * Returns a function that finds the next marker. Its positions must grow, so that no part is searched twice. Without a
 * marker, the result is the text's length.
 */
function searchForward(text: string, marker: string): (from: number) => number {
  let found = -1;
  return (from) => {
    if (found < from) {
      const index = text.indexOf(marker, from);
      found = index === -1 ? text.length : index;
    }
    return found;
  };
}

/** Code spans, addresses, and the lines of forms: "Имя: ______". */
const WITHOUT_MARKERS = /``[\s\S]*?``|`[^`]*`|(?:https?|ftp):\/\/[^\s<>]+|[a-z\d][\w.+-]{0,63}@[\w.-]+|_{4,}/gi;
/** In "||https://site.example||" the last marker closes the first one and is not part of the address. */
const CLOSING_BEHIND = /(?:__|\|\|)[.,!?;:)\]]*$/;
/** The markers of italics around a hidden part. */
const ITALICS_AROUND = /(?<!_)_(?=\|\|)|(?<=\|\|)_(?!_)/g;

/** Replaces the characters that look like markers by others, so that they are not found. */
function maskFalseMarkers(text: string): string {
  const masked = text.replace(WITHOUT_MARKERS, (part) => {
    const end = /^[`_]/.test(part) ? -1 : part.search(CLOSING_BEHIND);
    const own = end === -1 ? part : part.slice(0, end);
    return own.replaceAll('_', 'x').replaceAll('|', '!') + part.slice(own.length);
  });
  return masked.replace(ITALICS_AROUND, '*');
}
