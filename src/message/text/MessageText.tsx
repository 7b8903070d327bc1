/*
 * Turns the raw text of a message into React nodes: code segments become blocks, other segments go
 * through the inline formatter, and what follows the formatted length is added as plain text. The
 * callbacks handed to the formatter only set one piece of state, the target of the open menu, and
 * the menu is drawn beside the content.
 */
import { Fragment, type MouseEvent, type ReactNode, useMemo, useState } from 'react';
import { menuPointAt } from '../../ui/menu/context-menu-position';
import { CodeBlock } from './CodeBlock';
import { createEmojifier } from './emoji';
import { type MarkupOptions, renderInlineMarkdown } from './markup';
import { formattedLength, readSegments, splitLongText } from './text-segments';
import { type TextMenu, TextMenus } from './TextMenus';

interface MessageTextProps {
  /** The text as the author wrote it. */
  raw: string | undefined;
  emojiSize?: number;
}

/** The text of a message with its code, formatting, links and emoji. */
export function MessageText({ raw, emojiSize = 18 }: MessageTextProps) {
  const [menu, setMenu] = useState<TextMenu | null>(null);
  // Opening or closing a menu changes only the state, so the memo spares a second parse of the
  // text. The emojifier is created in here because it counts down its limit of pictures: each new
  // rendering needs a fresh one.
  const content = useMemo(() => {
    const openContactMenu = (value: string, isPhone: boolean, event: MouseEvent) =>
      setMenu({ contact: { value, phone: isPhone, ...menuPointAt(event) } });
    return renderText(raw ?? '', {
      emojify: createEmojifier(emojiSize),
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

function renderText(raw: string, options: MarkupOptions): ReactNode[] {
  const formatted = readSegments(raw).map(({ type, value, language }, index) => (
    <Fragment key={index}>
      {type === 'code' ? <CodeBlock code={value} language={language} /> : renderInlineMarkdown(value, options)}
    </Fragment>
  ));
  // The segments have to end exactly where this slice begins. If the two disagreed, text would be
  // lost or shown twice.
  const rest = raw.slice(formattedLength(raw));
  return rest ? [...formatted, <PlainText key="rest" text={rest} />] : formatted;
}

/** A text without formatting. A word of many thousand letters may break between its pieces. */
export const PlainText = ({ text }: { text: string }) =>
  splitLongText(text).map((piece, index) => (
    <Fragment key={index}>
      {index > 0 && <wbr />}
      {piece}
    </Fragment>
  ));
