/**
 * Remembers what a deleted note said. Another device may write in the note before the deletion reaches the service, and
 * nobody has deleted those words.
 */

import { hashOf } from '../../core/text/hash';
import type { Note, NoteFields } from './note-records';
import { noteHtmlToText } from './note-text';

/** The texts of deleted notes, as short numbers, by the id under which the deletion waits. */
export type DeletedTexts = Readonly<Record<string, readonly number[] | undefined>>;

/** All versions of the note that the service may have from this device. */
export const textsOf = ({ title, body, saved, sent }: Note): readonly number[] =>
  [{ title, body }, saved ?? {}, sent ?? {}].flatMap(numbersOf);

/** Whether the service has nothing else than what was deleted. */
export const isDeletedText = (texts: readonly number[], stored: Note): boolean =>
  numbersOf(stored).every((text) => texts.includes(text));

/** Only the words count, because the service may write the HTML in another way. */
const numbersOf = ({ title = '', body = '' }: Partial<NoteFields>): number[] =>
  [title, body].map(noteHtmlToText).filter(Boolean).map(hashOf);
