import type { Editor } from '@tiptap/core';

/**
 * The selected text for chats and other apps. The editor itself would leave out the numbers of a list, and put several empty
 * lines between its items.
 */
export function copiedText({ state: { doc, selection } }: Editor['view']): string {
  const { from, to } = selection;
  const pieces: { mark: string; text: string }[] = [];
  doc.nodesBetween(from, to, (block, place) => {
    if (!block.isTextblock) return;
    const start = place + 1;
    const text = block.textBetween(Math.max(from - start, 0), Math.min(to - start, block.content.size), '', '\n');
    // Who selects a whole line by the keys ends at the start of the next one.
    if (text || block.content.size === 0) pieces.push({ mark: listMark(doc, place), text });
  });
  // Whoever copies a few words of an item does not mean its number.
  if (pieces.length === 1) return pieces[0]?.text ?? '';
  const breakBefore = (index: number) => (pieces[index]?.mark && pieces[index - 1]?.mark ? '\n' : '\n\n');
  return pieces
    .map(({ mark, text }, index) => `${breakBefore(index)}${mark}${text}`)
    .join('')
    .slice(breakBefore(0).length);
}

/** What stands before the first paragraph of a list item. */
function listMark(doc: Editor['state']['doc'], place: number): string {
  const at = doc.resolve(place);
  if (at.parent.type.name !== 'listItem' || at.index() > 0) return '';
  const { type, attrs } = at.node(-1);
  return type.name === 'orderedList' ? `${Number(attrs.start) + at.index(-1)}. ` : '- ';
}
