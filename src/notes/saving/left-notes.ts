/**
 * The notes of users who have signed out. What the service has is deleted from this device. Unsent changes wait sealed
 * until their user signs in again.
 */

import { sealText, unsealText } from '../../core/cache/device-seal';
import { getRememberedUserId } from '../../core/stores/signed-in-user';
import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { holdAlone } from '../../platform/browser/page-locks';
import { mergeStoredNotes, type NotesSnapshot, readStoredNotes } from './notes-snapshot';
import { dropStoredNotes, listNotesOwners, loadNotesOfOwner, replaceStoredNotes } from './notes-storage';
import { ensureNotesOwner, leaveNotesOwner, useNotesStore } from './notes-store';

const KEY_START = 'talchat-sealed-notes:';

/** Leaves no readable notes and reminders of a user who is not signed in. */
export async function sealLeftNotes(): Promise<void> {
  leaveNotesOwner();
  const left = listNotesOwners().filter((ownerId) => ownerId !== getRememberedUserId());
  await Promise.all(left.map(sealNotesOf));
}

async function sealNotesOf(ownerId: string): Promise<void> {
  const unsent = withoutSentNotes(loadNotesOfOwner(ownerId));
  const { notes, pendingDeletes, doubtfulDeletes } = unsent;
  if (notes.length + pendingDeletes.length + doubtfulDeletes.length === 0) {
    dropStoredNotes(ownerId);
    return;
  }
  try {
    // The user may have left again before the earlier changes were taken back.
    const earlier = await readSealedNotes(ownerId);
    const all = earlier ? mergeStoredNotes(unsent, readStoredNotes(null), earlier) : unsent;
    const sealed = await sealText(JSON.stringify(all));
    if (getRememberedUserId() !== ownerId) replaceStoredNotes(ownerId, KEY_START + ownerId, sealed);
  } catch {
    // The key store cannot be opened now. Readable notes are better than lost ones, and the next sign-out tries again.
  }
}

function withoutSentNotes(stored: NotesSnapshot): NotesSnapshot {
  const unsentIds = new Set(stored.notes.flatMap(({ id, serverId }) => [id, serverId]));
  return { ...stored, reminders: stored.reminders.filter(({ noteId }) => unsentIds.has(noteId)) };
}

/** Gives the signed-in user back the changes that have waited for them. */
export async function takeBackNotes(): Promise<void> {
  const ownerId = ensureNotesOwner();
  if (!ownerId || readLocalValue(KEY_START + ownerId) === null) return;
  // If another page is doing this, the changes arrive from there.
  const letGo = await holdAlone(KEY_START + ownerId);
  if (!letGo) return;
  try {
    const sealed = await readSealedNotes(ownerId);
    // If the user has left meanwhile, their notes go on waiting.
    if (ensureNotesOwner() === null) return;
    // The readable notes need this room.
    storeLocalValue(KEY_START + ownerId, null);
    if (sealed) useNotesStore.setState((state) => mergeStoredNotes(state, readStoredNotes(null), sealed));
  } catch {
    // The key store cannot be opened now. The next start tries again.
  } finally {
    letGo();
  }
}

/** Null when there are none, or when their key is lost. */
async function readSealedNotes(ownerId: string) {
  const sealed = readLocalValue(KEY_START + ownerId);
  const text = sealed && (await unsealText(sealed));
  return text ? readStoredNotes(JSON.parse(text)) : null;
}
