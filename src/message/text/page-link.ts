/** Finds the link of a text that gets a card. It is one that the text itself shows as a link, or the name of a site. */

import { completeAddress, parseInlineMarkdown } from './message-markdown';
import { readSegments } from './text-segments';

export interface PageLink {
  url: string;
  /** True for "site.example", which the text shows as plain words. It may as well be the name of a file. */
  isGuess: boolean;
}

/** The first link in an open part of the text, or else the first name of a site. Code and hidden parts do not count. */
export function findPageLink(text: string): PageLink | null {
  if (!text.includes('.')) return null;
  let guess: PageLink | null = null;
  for (const { type, value } of readSegments(text)) {
    const link = type === 'code' ? null : findInPart(value);
    if (link?.isGuess === false) return link;
    guess ??= link;
  }
  return guess;
}

function findInPart(text: string): PageLink | null {
  let guess: PageLink | null = null;
  let isInsideLink = false;
  let isHidden = false;
  for (const token of parseInlineMarkdown(text)) {
    if (token.type.startsWith('spoiler')) isHidden = token.nesting === 1;
    else if (isHidden) continue;
    else if (token.type === 'link_open') {
      const url = String(token.attrGet('href') ?? '');
      if (/^https?:/i.test(url)) return { url, isGuess: false };
      isInsideLink = true;
    } else if (token.type === 'link_close') {
      isInsideLink = false;
    } else if (token.type === 'text' && !isInsideLink && !guess) {
      const [name] = SITE_NAME.exec(token.content) ?? [];
      const url = name && completeAddress(`https://${name}`);
      if (url) guess = { url, isGuess: true };
    }
  }
  return guess;
}

/** A name with its path. Mail addresses are links already, and "@ivan.petrov" is a person. */
const SITE_NAME =
  /(?<![\p{L}\p{N}_@.+-])(?:[a-z\d](?:[a-z\d-]{0,61}[a-z\d])?\.){1,10}[a-z]{2,}(?![\p{L}\p{N}_@-])(?::\d{2,5})?(?:\/\S*)?/iu;
