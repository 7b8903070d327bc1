/**
 * Parses the inline markup of messages. HTML stays plain text, and links need an address that `LINK_ADDRESS` allows.
 */

import MarkdownIt, { type StateInline, type Token } from 'markdown-it';
import { MARKER_SIGNS } from '../../core/text/preview-text';
import { showAddress } from '../../core/text/web-address';
import { findMarkedParts, MARKER_LENGTH } from './text-segments';

export type InlineToken = Token;

/** The parsed markup of a text. Recently used texts are remembered. */
export function parseInlineMarkdown(text: string): readonly InlineToken[] {
  const known = parsedTexts.get(text);
  if (known) {
    // Moves the text to the end. The first text is the one that was unused for longest.
    parsedTexts.delete(text);
    parsedTexts.set(text, known);
    return known;
  }
  const tokens = messageMarkdown.parseInline(text, {})[0]?.children ?? [];
  if (parsedTexts.size >= MAX_PARSED_TEXTS) parsedTexts.delete(parsedTexts.keys().next().value ?? '');
  parsedTexts.set(text, tokens);
  return tokens;
}

/** The address at the start of a text, as a link has it. Null if there is none. */
export function completeAddress(text: string): string | null {
  const address = messageMarkdown.linkify.matchAtStart(text)?.url;
  return address ? messageMarkdown.normalizeLink(address) : null;
}

const MAX_PARSED_TEXTS = 1000;
const parsedTexts = new Map<string, readonly InlineToken[]>();

/** Web, mail and phone addresses, and paths of the web app. */
const LINK_ADDRESS = /^(?:https?:\/\/(?![/\\])|ftp:|mailto:|tel:|\/)/i;

const messageMarkdown = createParser();

function createParser() {
  const parser = new MarkdownIt({ html: false, linkify: true, breaks: true, typographer: false });
  parser.linkify.set({ fuzzyLink: false, fuzzyEmail: true });
  parser.validateLink = (address) => LINK_ADDRESS.test(address.trim());
  const writeAddress = parser.normalizeLinkText.bind(parser);
  parser.normalizeLinkText = (address) => showAddress(writeAddress(address));

  const { ruler } = parser.inline;
  // "&lt;" stays as the author wrote it.
  ruler.disable(['entity', 'html_inline']);
  // Spaces around a line break stay, for example in poems.
  ruler.at('newline', (state, silent) => {
    if (state.src[state.pos] !== '\n') return false;
    if (!silent) state.push('softbreak', 'br', 0);
    state.pos += 1;
    return true;
  });
  ruler.at('text', readPlainText);
  ruler.before('text', 'marked_parts', readMarkedPart);
  // A backslash stays, as in "C:\_old". Only labels of links need it before their brackets.
  ruler.at('escape', (state, silent) => {
    const [escaped, bracket = ''] = matchAt(ESCAPED_BRACKET, state) ?? [];
    if (!escaped) return false;
    if (!silent) state.pending += state.linkLevel > 0 ? bracket : escaped;
    state.pos += escaped.length;
    return true;
  });
  ruler.before('escape', 'signs', (state, silent) => {
    const [signs] = matchAt(SIGNS, state) ?? [];
    if (!signs) return false;
    if (!silent) state.pending += signs;
    state.pos += signs.length;
    return true;
  });
  ruler.at('linkify', readAddress);
  return parser;
}

const matchAt = (pattern: RegExp, { src, pos }: StateInline): RegExpExecArray | null => {
  pattern.lastIndex = pos;
  return pattern.exec(src);
};

const ESCAPED_BRACKET = /\\([[\]])/y;
/** Underscores beside underlined parts, calls like "list[0]()", and everything else that is no marker. */
const SIGNS = new RegExp(`__|\\[(?=[^[\\]]*\\]\\(\\s*\\))|${MARKER_SIGNS.source}`, 'uy');
/** Everything up to the next character that can begin something else. */
const PLAIN_TEXT = /[^\n!#$%&*+\-:<=>@[\\\]^_`{|}~]+/y;

function readPlainText(state: StateInline, silent: boolean): boolean {
  const [text] = matchAt(PLAIN_TEXT, state) ?? [];
  if (!text) return false;
  const end = Math.min(state.pos + text.length, state.posMax);
  if (!silent) state.pending += state.src.slice(state.pos, end);
  state.pos = end;
  return true;
}

const markedParts = new WeakMap<StateInline, ReturnType<typeof findMarkedParts>>();

/** Reads an underlined or hidden part. Other formats can stand around it and inside it. */
function readMarkedPart(state: StateInline, silent: boolean): boolean {
  const parts = markedParts.get(state) ?? findMarkedParts(state.src);
  markedParts.set(state, parts);
  const part = parts.get(state.pos);
  const { pos, posMax } = state;
  const textEnd = pos + MARKER_LENGTH + (part?.value.length ?? 0);
  if (!part || textEnd + MARKER_LENGTH > posMax) return false;
  if (!silent) {
    state.push(`${part.type}_open`, '', 1);
    state.pos = pos + MARKER_LENGTH;
    state.posMax = textEnd;
    state.md.inline.tokenize(state);
    state.posMax = posMax;
    state.push(`${part.type}_close`, '', -1);
  }
  state.pos = textEnd + MARKER_LENGTH;
  return true;
}

/** Links an address without its closing markers: in "_https://site.example_" the last one belongs to the first. */
function readAddress(state: StateInline, silent: boolean): boolean {
  if (state.linkLevel > 0 || !state.src.startsWith('://', state.pos)) return false;
  const [scheme = ''] = /[a-z]+$/i.exec(state.pending.slice(-10)) ?? [];
  const start = state.pos - scheme.length;
  const [written = ''] = /^\S+/.exec(state.src.slice(start, state.posMax)) ?? [];
  const end = written.search(CLOSING_MARKERS);
  const isMarked = end !== -1 && OPENING_MARKER.test(state.src.slice(0, start));
  const address = scheme && state.md.linkify.matchAtStart(isMarked ? written.slice(0, end) : written)?.url;
  const href = address ? state.md.normalizeLink(address) : '';
  if (!address || !state.md.validateLink(href)) return false;
  if (!silent) {
    state.pending = state.pending.slice(0, -scheme.length);
    state.push('link_open', 'a', 1).attrs = [['href', href]];
    state.push('text', '', 0).content = state.md.normalizeLinkText(address);
    state.push('link_close', 'a', -1);
  }
  state.pos = start + address.length;
  return true;
}

const OPENING_MARKER = /(?<![\p{L}\p{N}_*~])[_*~]+(?=[^\s_*~]|$)/u;
const CLOSING_MARKERS = /(?<![_*~])[_*~]+[^\p{L}\p{N}/_*~]*$/u;
