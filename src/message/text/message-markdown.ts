/**
 * Parses the inline markup of messages. HTML stays plain text, and links need an address that `LINK_ADDRESS` allows.
 */

import MarkdownIt, { type Token } from 'markdown-it';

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
  // "&lt;" stays as the author wrote it.
  ruler.disable(['entity', 'html_inline']);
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
  return parser;
}
