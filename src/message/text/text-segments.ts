/** Splits a message's text into code blocks, underlined parts, hidden parts and the text between them. */

export interface TextSegment {
  type: 'text' | 'code' | 'underline' | 'spoiler';
  value: string;
  /** For code: the text after the opening fence. */
  language?: string;
}

/**
 * Only this many characters are formatted. Real messages rarely have more, and a malicious text cannot block the page.
 */
const MAX_FORMATTED_LENGTH = 10_000;

/** All parts of a text in their order. The end of a very long text is not among them. */
export function readSegments(text: string): TextSegment[] {
  const fences = splitCodeFences(text.slice(0, formattedLength(text)));
  return fences.flatMap((segment, index) => {
    if (segment.type === 'code') return segment;
    // A code block has its own lines, so the line break after it is dropped.
    return splitUnderlineSpoiler(fences[index - 1]?.type === 'code' ? segment.value.replace(/^\n/, '') : segment.value);
  });
}

/** How much of a text is formatted. The rest begins with a new word. */
export function formattedLength(text: string): number {
  if (text.length <= MAX_FORMATTED_LENGTH) return text.length;
  const lastBlank = Math.max(...[' ', '\n'].map((blank) => text.lastIndexOf(blank, MAX_FORMATTED_LENGTH - 1)));
  return lastBlank + 1 || MAX_FORMATTED_LENGTH;
}

const CODE_FENCE = /```(?:([^\n`]*)\n)?([\s\S]*?)```/g;

export function splitCodeFences(text: string): TextSegment[] {
  const segments: TextSegment[] = [];
  let end = 0;
  for (const { 0: fence, 1: language = '', 2: code = '', index } of text.matchAll(CODE_FENCE)) {
    if (index > end) segments.push({ type: 'text', value: text.slice(end, index) });
    segments.push({ type: 'code', value: code.replace(/\n$/, ''), language: language.trim() });
    end = index + fence.length;
  }
  if (end < text.length || segments.length === 0) segments.push({ type: 'text', value: text.slice(end) });
  return segments;
}

const MARKERS = { __: 'underline', '||': 'spoiler' } as const;
type Marker = keyof typeof MARKERS;

/** Text between "__" is underlined, text between "||" is hidden. The markers cannot be nested. */
export function splitUnderlineSpoiler(text: string): TextSegment[] {
  const segments: TextSegment[] = [];
  const masked = maskCodeAndAddresses(text);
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

const CODE_OR_ADDRESS = /``[\s\S]*?``|`[^`]*`|(?:https?|ftp):\/\/[^\s<>]+|[a-z\d][\w.+-]{0,63}@[\w.-]+/gi;
/** In "||https://site.example||" the last marker closes the first one and is not part of the address. */
const CLOSING_BEHIND = /(?:__|\|\|)[.,!?;:)\]]*$/;

/** Replaces the marker characters in code spans and addresses by others, so that they are not found as markers. */
function maskCodeAndAddresses(text: string): string {
  return text.replace(CODE_OR_ADDRESS, (part) => {
    const end = part.startsWith('`') ? -1 : part.search(CLOSING_BEHIND);
    const own = end === -1 ? part : part.slice(0, end);
    return own.replaceAll('_', 'x').replaceAll('|', '!') + part.slice(own.length);
  });
}
