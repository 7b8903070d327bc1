import { Fragment, type MouseEvent, type ReactNode, useMemo, useState } from 'react';
import { CodeBlock } from './CodeBlock';
import { type MarkupOptions, renderInlineMarkdown } from './markup';
import { Spoiler } from './Spoiler';
import { splitCodeFences, splitUnderlineSpoiler, type TextSegment } from './text-segments';
import { type TextMenu, TextMenus } from './TextMenus';

interface MessageTextProps {
  /** The text as the author wrote it. */
  raw: string | undefined;
  emojiSize?: number;
}

/** The text of a message with its code, formatting, links and emoji. */
export function MessageText({ raw, emojiSize = 18 }: MessageTextProps) {
  const [menu, setMenu] = useState<TextMenu | null>(null);
  const content = useMemo(() => {
    const openContactMenu = (value: string, isPhone: boolean, event: MouseEvent) =>
      setMenu({ contact: { value, phone: isPhone, x: event.clientX, y: event.clientY } });
    return renderText(raw ?? '', {
      emojiSize,
      onEmail: (address, event) => openContactMenu(address, false, event),
      onPhone: (phone, event) => openContactMenu(phone, true, event),
      onLinkMenu: (link) => setMenu({ link }),
    });
  }, [raw, emojiSize]);

  return (
    <>
      {content}
      {menu && <TextMenus menu={menu} onClose={() => setMenu(null)} />}
    </>
  );
}

/**
 * Only this many characters are formatted. Real messages rarely have more, and a malicious text cannot block the page.
 */
const MAX_FORMATTED_LENGTH = 10_000;

function renderText(raw: string, options: MarkupOptions): ReactNode[] {
  if (raw.length <= MAX_FORMATTED_LENGTH) return renderSegments(raw, options);
  const lastBlank = Math.max(...[' ', '\n'].map((blank) => raw.lastIndexOf(blank, MAX_FORMATTED_LENGTH - 1)));
  const end = lastBlank + 1 || MAX_FORMATTED_LENGTH;
  return [...renderSegments(raw.slice(0, end), options), raw.slice(end)];
}

function renderSegments(raw: string, options: MarkupOptions): ReactNode[] {
  const segments = splitCodeFences(raw);
  return segments.map(({ type, value, language }, index) => {
    if (type === 'code') return <CodeBlock key={index} code={value} language={language} />;
    // A code block has its own lines, so the line break after it is dropped.
    const text = segments[index - 1]?.type === 'code' ? value.replace(/^\n/, '') : value;
    return splitUnderlineSpoiler(text).map((segment, part) => (
      <Fragment key={`${index}-${part}`}>{renderSegment(segment, options)}</Fragment>
    ));
  });
}

function renderSegment({ type, value }: TextSegment, options: MarkupOptions): ReactNode {
  const content = renderInlineMarkdown(value, options);
  if (type === 'underline') return <u>{content}</u>;
  return type === 'spoiler' ? <Spoiler>{content}</Spoiler> : content;
}
