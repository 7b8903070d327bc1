/** Merges the bodies of notes, which are plain text until they are first edited. */

import { holdsChanges, mergeTexts } from './merge-texts';
import { noteTextToHtml } from './note-text';

/** Merges two texts of notes that were both made from `base`. */
export function mergeBodies(base: string, own: string, theirs: string): string {
  if (own === base || own === theirs) return theirs;
  return theirs === base ? own : mergeTexts(noteTextToHtml(base), noteTextToHtml(own), noteTextToHtml(theirs));
}

/** Whether `current` holds the changes that were made to `base` in `sent`. */
export const holdsBody = (current: string, sent: string, base: string): boolean =>
  current === sent || holdsChanges(noteTextToHtml(current), noteTextToHtml(sent), noteTextToHtml(base));
