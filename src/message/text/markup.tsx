/** Renders the inline parts of a message's text: formatting, links, people, hashtags, phone numbers and emoji. */

import type { MouseEvent, ReactNode } from 'react';
import { emitAppEvent } from '../../core/events';
import { cn } from '../../ui/cn';
import { handlePath } from './link-builder';
import { namesOtherSite } from './link-names';
import type { HandleTarget } from './links';
import { type InlineToken, parseInlineMarkdown } from './message-markdown';
import { type LinkHandlers, renderMessageLink } from './MessageLink';
import styles from './MessageText.module.css';
import { Spoiler } from './Spoiler';

/** The styles of the text's elements, and the functions that handle presses on them. */
export interface MarkupOptions extends LinkHandlers {
  /** Puts pictures in place of the message's emoji. */
  emojify: (text: string) => ReactNode[];
  /**
   * Receives the number as written, with its spaces and brackets. Only the `tel:` address has them
   * stripped.
   */
  onPhone: (phone: string, event: MouseEvent) => void;
}

/**
 * Equal texts can share one remembered token list, so rendering must only read the tokens and
 * never change them.
 */
export const renderInlineMarkdown = (text: string, options: MarkupOptions): ReactNode[] =>
  renderTokens(parseInlineMarkdown(text), options);

const FORMATS = {
  strong_open: { tag: 'strong', close: 'strong_close' },
  em_open: { tag: 'em', close: 'em_close' },
  s_open: { tag: 's', close: 's_close' },
  underline_open: { tag: 'u', close: 'underline_close' },
  spoiler_open: { tag: Spoiler, close: 'spoiler_close' },
} as const;

/** Real messages are never nested deeper. The limit keeps malicious texts fast. */
const MAX_DEPTH = 12;

/**
 * Walks a flat list of tokens. An opening token with a matching close renders what lies between
 * them by recursion, one level deeper. From `MAX_DEPTH` on, or without a close, the opening token
 * adds nothing, but the tokens behind it still appear, so the format is lost and not the text.
 */
function renderTokens(
  tokens: readonly InlineToken[],
  options: MarkupOptions,
  depth = 0,
  isInsideLink = false,
): ReactNode[] {
  const nodes: ReactNode[] = [];
  for (let index = 0; index < tokens.length; index += 1) {
    const token = tokens[index] as InlineToken;
    const { type, content, children } = token;
    const href = type === 'link_open' ? String(token.attrGet('href') ?? '') : '';
    const format = type in FORMATS ? FORMATS[type as keyof typeof FORMATS] : null;
    const closeType = href ? 'link_close' : format?.close;
    const close = closeType && depth < MAX_DEPTH ? findClosingToken(tokens, index, closeType) : -1;

    if (close !== -1) {
      const parts = tokens.slice(index + 1, close);
      // Inside a link, phone numbers, people and hashtags stay plain words at every depth, as HTML
      // allows no link within a link.
      const inside = renderTokens(parts, options, depth + 1, isInsideLink || Boolean(href));
      if (format) nodes.push(<format.tag key={index}>{inside}</format.tag>);
      if (href) {
        // Format tokens have empty content, so the label "**site**.example" is compared as
        // "site.example". If it names another site, an empty list replaces the label.
        const isFalse = namesOtherSite(parts.map((part) => part.content).join(''), href);
        nodes.push(renderMessageLink(href, isFalse ? [] : inside, index, options));
      }
      index = close;
    } else if (type === 'text') {
      const words = isInsideLink ? options.emojify(content) : renderTextTokens(content, options);
      nodes.push(words);
    } else if (type === 'code_inline') {
      nodes.push(
        <code key={index} className={styles.codeSpan}>
          {content}
        </code>,
      );
    } else if (type === 'softbreak' || type === 'hardbreak') {
      nodes.push(<br key={index} />);
    } else if (children) {
      // Pictures from other sites are never loaded. Their description is shown instead, or else their address.
      const isDescribed = children.length > 0;
      nodes.push(isDescribed ? renderTokens(children, options, depth + 1, isInsideLink) : token.attrGet('src'));
    }
  }
  return nodes;
}

/**
 * Further openings of the same type raise `depth`, so inner pairs are passed over: for open, open,
 * close, close from index 0, the close at 2 lowers it to 0 and the one at 3 is returned. Without a
 * match the result is -1.
 */
function findClosingToken(tokens: readonly InlineToken[], start: number, closeType: string): number {
  const openType = tokens[start]?.type;
  let depth = 0;
  for (let index = start + 1; index < tokens.length; index += 1) {
    const type = tokens[index]?.type;
    if (type === openType) depth += 1;
    if (type !== closeType) continue;
    if (depth === 0) return index;
    depth -= 1;
  }
  return -1;
}

/** Finds possible phone numbers, people ("@ivan") and hashtags. */
const MESSAGE_TOKEN_PATTERN =
  /(\+?\d[\d ()\-\u00a0\u202f]{5,}\d)|@([A-Za-z\d_](?:[A-Za-z\d_.-]*[A-Za-z\d_])?)|(#[\p{L}\p{M}\p{N}_]+(?:\.[\p{L}\p{M}\p{N}_]+)*)/gu;

function renderTextTokens(text: string, options: MarkupOptions): ReactNode[] {
  const nodes: ReactNode[] = [];
  let end = 0;
  for (const match of text.matchAll(MESSAGE_TOKEN_PATTERN)) {
    const link = renderToken(match, text, options);
    if (!link) continue;
    if (match.index > end) nodes.push(options.emojify(text.slice(end, match.index)));
    nodes.push(link);
    end = match.index + match[0].length;
  }
  if (end < text.length) nodes.push(options.emojify(text.slice(end)));
  return nodes;
}

function renderToken(match: RegExpExecArray, text: string, options: MarkupOptions): ReactNode {
  const { 0: label, 1: phone, 2: handle, 3: tag, index } = match;
  const before = text.slice(0, index);
  if (phone) {
    if (!isPlausiblePhone(phone, before, text.slice(index + phone.length))) return null;
    const handlePress = (event: MouseEvent) => options.onPhone(phone, event);
    return renderWordLink(
      index,
      label,
      `tel:${phone.replace(/[^\d+]/g, '')}`,
      cn(styles.link, styles.phone),
      handlePress,
    );
  }
  if (handle) {
    if (/[\w.@]$/.test(before.slice(-1))) return null;
    const target: HandleTarget = { handle, kind: /\.[gcb]$/i.test(handle) ? 'chat' : 'user' };
    const handlePress = () => emitAppEvent('chat-open-handle', { ...target });
    return renderWordLink(index, label, handlePath(target), styles.mention, handlePress);
  }
  // Two code units are taken because a letter can be a surrogate pair, which the `u` flag reads as
  // one character.
  if (!tag || /[\p{L}\p{N}_]$/u.test(before.slice(-2))) return null;
  const handlePress = () => emitAppEvent('chat-search-hashtag', { tag });
  // Unencoded, the "#" would begin a fragment. "#a" gives "/search/%23a".
  return renderWordLink(index, label, `/search/${encodeURIComponent(tag)}`, styles.mention, handlePress);
}

/**
 * The `href` gives the browser a real address to show or copy, but a click goes to `onPress` alone
 * and does not reach the elements around the link.
 */
function renderWordLink(
  key: number,
  label: string,
  href: string,
  className: string | undefined,
  onPress: (event: MouseEvent) => void,
): ReactNode {
  const handleClick = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    onPress(event);
  };
  return (
    <a key={key} href={href} className={className} onClick={handleClick}>
      {label}
    </a>
  );
}

const CURRENCY_SIGNS = ['₽', '$', '€', '£', '¥'];
/**
 * Units in letters must end there: " руб." marks an amount, " рублями" does not. A currency sign
 * counts whatever follows it.
 */
const AMOUNT_BEHIND = /^\s*(?:[₽$€£¥]|(?:руб(?:\.|ля|лей)?|р\.|[гтм]б|[gmt]b)(?=$|[\s.,!?;]))/i;

/** Whether digits are a phone number and not a price, size, date or id. */
function isPlausiblePhone(candidate: string, textBefore: string, textAfter: string): boolean {
  // Digits that continue a word, a number or a time are refused. In "2024-01-01 12:30" the
  // candidate "2024-01-01 12" has ten digits and would pass the later checks without the ":3"
  // behind it.
  if (/[\p{L}\p{N}_+]$/u.test(textBefore.slice(-2)) || /^(?:[\p{L}\p{N}_]|:\d)/u.test(textAfter)) return false;
  const digits = candidate.replace(/\D/g, '');
  const isInternational = candidate.startsWith('+');
  if (digits.length > 15 || digits.length < (isInternational ? 8 : 10)) return false;
  if (CURRENCY_SIGNS.includes(textBefore.trimEnd().slice(-1)) || AMOUNT_BEHIND.test(textAfter)) return false;
  // Brackets must be one pair around two to four digits, as in "8 (912) 345-67-89".
  if (/[()]/.test(candidate) && !/^[^()]*\(\d{2,4}\)[^()]*$/.test(candidate)) return false;
  if (isInternational) return true;
  // Without a plus, an unbroken run needs a known beginning, so "1234567890" is refused as a mere
  // id. Separators are enough of a hint for any 10 or 11 digits, as in "495 123-45-67".
  return /^\d+$/.test(candidate) ? /^(?:[78]\d{10}|9\d{9})$/.test(candidate) : digits.length <= 11;
}
