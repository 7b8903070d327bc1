import { createDocument, type Editor } from '@tiptap/core';
import { TextSelection } from '@tiptap/pm/state';
import { changesOf, type Parts } from '../saving/merge-parts';

type Block = Editor['state']['doc'];
type Transaction = Editor['state']['tr'];

/** A space at the end of a line may belong to the next word, which somebody is still writing. */
export const KEEP_SPACES = { preserveWhitespace: true } as const;

/**
 * Shows a text in the editor that was written elsewhere. It does not count as a change of this editor, and undo does not
 * remove it. Only what differs is replaced, so that the cursor stays in its place.
 */
export function showText({ state, view }: Editor, html: string): void {
  const { doc, schema, selection, tr } = state;
  const next = createDocument(html, schema, KEEP_SPACES);
  showBlocks({ tr, next }, doc, next, 0);
  if (!tr.docChanged) return;
  // Where several places differ, the text between them is replaced too, and the cursor would leave its word.
  const place = selection instanceof TextSelection && selection.empty && followWord(doc, tr.doc, selection.head);
  if (place) tr.setSelection(TextSelection.near(tr.doc.resolve(place), -1));
  view.dispatch(tr.setMeta('addToHistory', false).setMeta('preventUpdate', true));
}

/** Where a place behind a word is after a change. Null if the word itself has changed. */
function followWord(before: Block, after: Block, place: number): number | null {
  const known = before.children.flatMap(piecesOf);
  let growth = 0;
  for (const { start, end, parts } of changesOf(known, after.children.flatMap(piecesOf))) {
    const [from, to] = [lengthOf(known.slice(0, start)), lengthOf(known.slice(0, end))];
    if (place < from || (place === from && start < end)) break;
    // Behind what was added to the same line.
    if (place === from) return place + growth + lengthOf(parts.slice(0, [...parts, BLOCK_END].indexOf(BLOCK_END)));
    if (place <= to) return null;
    growth += lengthOf(parts) - (to - from);
  }
  return place + growth;
}

/** Signs that no text contains. */
const [BLOCK_START, BLOCK_END] = ['\u0002', '\u0003'];

/** The words, spaces and ends of blocks. Each is as long as its place in the document. */
function piecesOf(block: Block): Parts {
  if (block.isText) return block.text?.match(/\s+|\S+/g) ?? [];
  return block.isLeaf ? [BLOCK_START] : [BLOCK_START, ...block.children.flatMap(piecesOf), BLOCK_END];
}

const lengthOf = (parts: Parts): number => parts.join('').length;

/** `next` is the whole new document. Up to the place of a change, the editor's document is the same by then. */
interface Work {
  tr: Transaction;
  next: Block;
}

/** Replaces the blocks inside `before`, which begin at `place`, with those inside `after`. */
function showBlocks(work: Work, before: Block, after: Block, place: number): void {
  const textsOf = ({ children }: Block) => children.map((block) => JSON.stringify(block));
  let growth = 0;
  for (const { start, end, parts } of changesOf(textsOf(before), textsOf(after))) {
    const first = start + growth;
    growth += parts.length - (end - start);
    const old = before.children.slice(start, end);
    const fresh = after.children.slice(first, first + parts.length);
    let at = place + sizeOf(after.children.slice(0, first));
    if (old.length !== fresh.length) {
      showDifference(work, at, sizeOf(old), sizeOf(fresh));
      continue;
    }
    for (const [index, block] of fresh.entries()) {
      const known = old[index];
      // The items of a list are blocks too.
      if (known?.sameMarkup(block) && !block.isTextblock && !block.isLeaf) showBlocks(work, known, block, at + 1);
      else showDifference(work, at, known?.nodeSize ?? 0, block.nodeSize);
      at += block.nodeSize;
    }
  }
}

const sizeOf = (blocks: readonly Block[]): number => blocks.reduce((size, { nodeSize }) => size + nodeSize, 0);

function showDifference({ tr, next }: Work, at: number, oldSize: number, newSize: number): void {
  const old = tr.doc.slice(at, at + oldSize).content;
  const fresh = next.slice(at, at + newSize).content;
  const [start, end] = [old.findDiffStart(fresh), old.findDiffEnd(fresh)];
  if (start === null || end === null) return;
  // In a text that repeats itself, the equal parts at the beginning and at the end can overlap.
  const overlap = Math.max(0, start - Math.min(end.a, end.b));
  tr.replace(at + start, at + end.a + overlap, next.slice(at + start, at + end.b + overlap));
}
