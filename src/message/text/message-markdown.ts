/**
 * Parses the inline markup of messages. HTML stays plain text, and links need an address that `LINK_ADDRESS` allows.
 */

import MarkdownIt, { type StateInline, type Token } from 'markdown-it';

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
const LINK_ADDRESS = /^(?:https?:|ftp:|mailto:|tel:|\/)/i;

const messageMarkdown = createParser();

function createParser() {
  const parser = new MarkdownIt({ html: false, linkify: true, breaks: true, typographer: false });
  parser.linkify.set({ fuzzyLink: false, fuzzyEmail: true });
  parser.validateLink = (address) => LINK_ADDRESS.test(address.trim());

  const { ruler } = parser.inline;
  // "&lt;" and "C:\_old" stay as the author wrote them.
  ruler.disable(['entity', 'escape', 'html_inline']);
  // Spaces around a line break stay, for example in poems.
  ruler.at('newline', (state, silent) => {
    if (state.src[state.pos] !== '\n') return false;
    if (!silent) state.push('softbreak', 'br', 0);
    state.pos += 1;
    return true;
  });
  // Underlined text was handled before. The remaining double underscores are plain characters.
  ruler.before('emphasis', 'underscores', (state, silent) => {
    if (!state.src.startsWith('__', state.pos)) return false;
    if (!silent) state.pending += '__';
    state.pos += 2;
    return true;
  });
  // In "3*450*2" and "*.*", the asterisk is a sign.
  ruler.before('emphasis', 'asterisks', (state, silent) => {
    const { src, pos } = state;
    if (src[pos] !== '*' || !ASTERISK_SIGN.test(src.slice(Math.max(0, pos - 1), pos + 2))) return false;
    if (!silent) state.pending += '*';
    state.pos += 1;
    return true;
  });
  ruler.at('linkify', readAddress);
  return parser;
}

/** An asterisk with the characters beside it. */
const ASTERISK_SIGN = /^(?:[\p{L}\p{N}]\*[\p{L}\p{N}]|[\s\\/(«]?\*\.)$/u;

/** Links an address without its closing markers: in "_https://site.example_" the last one belongs to the first. */
function readAddress(state: StateInline, silent: boolean): boolean {
  if (state.linkLevel > 0 || !state.src.startsWith('://', state.pos)) return false;
  const [scheme = ''] = /[a-z]+$/i.exec(state.pending.slice(-10)) ?? [];
  const start = state.pos - scheme.length;
  const [written = ''] = /^\S+/.exec(state.src.slice(start)) ?? [];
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
