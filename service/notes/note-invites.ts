/*
 * Shares a note through a link that keeps the text as it was at that moment. The owner asks for
 * the link, and another user opens it by its token and accepts, which stores a copy that belongs
 * to them. An invitation refers to its note by id, so it stops working once the note is gone,
 * although its row still holds the text.
 */
import { randomUUID } from 'node:crypto';
import { ApiError, notFound } from '../http/api-error.ts';
import { readId } from '../http/read.ts';
import { webOriginOf } from '../http/web-origin.ts';
import type { Call, Service } from '../service.ts';
import { noteRows, type NoteRow, storeNote } from './note-rows.ts';

type NoteContent = Pick<NoteRow, 'title' | 'body' | 'color'>;

interface InviteRow {
  token: string;
  noteId: number;
  /** What the note said when it was shared. Older invitations lack it and hand out the present text. */
  content?: NoteContent;
  /** The users who have accepted a copy. */
  acceptedBy: number[];
}

const products = { base: 'products' } as const;

/** Invitations to notes. Each invited user gets a separate copy of what the note said when it was shared. */
export function registerNoteInvites(service: Service): void {
  const invites = service.state.table<string, InviteRow>('noteInvites');
  const notes = noteRows(service);

  const requireInvite = (token: string | undefined) => {
    const invite = invites.get(token ?? '');
    const note = invite && notes.get(invite.noteId);
    if (!invite || !note) throw notFound('Приглашение не найдено или отозвано');
    return { invite, note };
  };
  // canAccept is false in the same two cases in which accepting answers 409: for the owner, and
  // for a user who has already accepted.
  const viewFor = ({ user, request }: Call, { token, acceptedBy, content }: InviteRow, note: NoteRow) => {
    const accepted = acceptedBy.includes(user.id);
    const url = `${webOriginOf(request)}/notes/invite/${token}`;
    return {
      invite: { url, title: (content ?? note).title, accepted, canAccept: !accepted && note.ownerId !== user.id },
    };
  };

  service.route(
    'POST /notes/:noteId/share',
    (call) => {
      const note = notes.get(readId(call.params.noteId) ?? 0);
      // A missing note gives undefined, which differs from the user's id, so it gets the same
      // answer as a note of someone else.
      if (note?.ownerId !== call.user.id) throw notFound('Заметка не найдена');
      const content = contentOf(note);
      // Sharing an unchanged note gives the earlier link again. After an edit nothing matches, so
      // a new row is made and the old link continues to show the old text. Editing back to the old
      // text finds the old link.
      const known = [...invites.values()].find((one) => one.noteId === note.id && isSame(one.content, content));
      const invite = known ?? { token: randomUUID(), noteId: note.id, content, acceptedBy: [] };
      invites.set(invite.token, invite);
      return viewFor(call, invite, note);
    },
    products,
  );

  service.route(
    'GET /notes/invites/:token',
    (call) => {
      const { invite, note } = requireInvite(call.params.token);
      return viewFor(call, invite, note);
    },
    products,
  );

  service.route(
    'POST /notes/invites/:token/accept',
    ({ user, params }) => {
      const { invite, note } = requireInvite(params.token);
      if (note.ownerId === user.id) throw new ApiError(409, 'Это ваша заметка');
      if (invite.acceptedBy.includes(user.id)) throw new ApiError(409, 'Приглашение уже принято');
      // The acceptance is recorded in the invitation, not derived from the copy, so a user who
      // deletes the copy can't accept again.
      invite.acceptedBy.push(user.id);
      const now = new Date().toISOString();
      // storeNote also uses updatedAt as movedAt, so the copy is placed in the new owner's list by
      // the time of accepting.
      const own = { ownerId: user.id, clientId: '', pinned: false, createdAt: now, updatedAt: now };
      return { noteId: storeNote(service, { ...own, ...(invite.content ?? contentOf(note)) }).id };
    },
    products,
  );
}

/**
 * The pin and the reminder stay with the original.
 */
const contentOf = ({ title, body, color }: NoteRow): NoteContent => ({ title, body, color });

/**
 * Without stored content the first comparison is false, so the other two don't read from
 * undefined.
 */
const isSame = (one: NoteContent | undefined, { title, body, color }: NoteContent): boolean =>
  one?.title === title && one.body === body && one.color === color;
