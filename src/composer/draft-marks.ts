/**
 * Marks the drafts that the service does not have yet. The page that writes such a draft holds a lock until it is saved, and
 * the mark names the lock: the other pages of this browser learn from it when they have to go on.
 */

import { isNumericId, makeDeviceId } from '../core/text/ids';
import { readLocalValue, storeLocalValue } from '../platform/browser/local-storage';
import { doInTurn, holdAlone } from '../platform/browser/page-locks';
import { pause } from '../platform/browser/pause';

const KEY = 'chat-unsaved-drafts';
/** Insecure pages have no locks. There, the writer gets this time to save the draft. */
const PATIENCE_MS = 5000;

interface DraftMark {
  /** The name of the writer's lock. */
  writer: string;
  /** Hashes of the texts that the service may have instead. */
  former: readonly number[];
}

/** The locks of the drafts that this page writes, by chat. */
const held = new Map<string, { writer: string; lock: ReturnType<typeof holdAlone> }>();

export const isWrittenHere = (chatId: string, { writer }: DraftMark): boolean => held.get(chatId)?.writer === writer;

/** The marks of the user's drafts by chat. */
export function readDraftMarks(userId: string): Map<string, DraftMark> {
  const ofUser = readAll()
    .map((mark) => mark.split('@'))
    .filter(([, owner]) => owner === userId);
  return new Map(ofUser.map(([chatId = '', , ...parts]) => [chatId, readMark(parts)]));
}

/** Older versions did not name the writer. */
const readMark = (parts: readonly string[]): DraftMark => ({
  writer: parts.find((part) => !isNumericId(part)) ?? '',
  former: parts.filter(isNumericId).map(Number),
});

/** Marks a draft that this page writes. */
export function markDraft(userId: string, chatId: string, former: readonly number[]): void {
  let writer = held.get(chatId)?.writer;
  if (!writer) {
    writer = `chat-draft:${makeDeviceId('page')}`;
    held.set(chatId, { writer, lock: holdAlone(writer) });
  }
  replaceMark(`${chatId}@${userId}`, [writer, ...former]);
}

/** Call this when the service has the draft. */
export function unmarkDraft(userId: string, chatId: string): void {
  replaceMark(`${chatId}@${userId}`);
  leaveDraft(chatId);
}

/** Call this when another page goes on with the draft. */
export function leaveDraft(chatId: string): void {
  void held.get(chatId)?.lock.then((release) => release?.());
  held.delete(chatId);
}

/** Does something when the writer has saved the draft, or when its page has ended. */
export async function afterWriter({ writer }: DraftMark, work: () => void): Promise<void> {
  if (!navigator.locks) await pause(PATIENCE_MS);
  await doInTurn(writer, async () => work());
}

export const deleteDraftMarks = (): void => void storeLocalValue(KEY, null);

/** Other pages have their own marks in the same place, so these are read each time. */
function replaceMark(place: string, parts?: readonly (string | number)[]): void {
  const marks = readAll().filter((mark) => !`${mark}@`.startsWith(`${place}@`));
  if (parts) marks.push([place, ...parts].join('@'));
  storeLocalValue(KEY, marks.length > 0 ? marks.join(' ') : null);
}

const readAll = (): string[] => readLocalValue(KEY)?.split(' ') ?? [];
