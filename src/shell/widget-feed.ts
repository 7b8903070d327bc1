import type { Chat } from '../core/records/chat';
import { userOfPlaceholder } from '../core/records/chat-id';
import type { WidgetFeed } from '../platform/phone/widgets';

const MAX_CHATS = 100;
const MAX_NOTES = 50;

/** The fields of a note that the widgets need. */
export interface WidgetNote {
  id: string;
  title: string;
  pinned: boolean;
  /** In ISO format. */
  updatedAt: string;
  reminder?: { at: string; fired: boolean } | null;
}

export interface WidgetNotes {
  ownerUserId: string | null;
  notes: readonly WidgetNote[];
}

/** The user's important chats and next notes. Empty without a user, and never with data of another account. */
export function buildWidgetFeed(owner: string, chats: readonly Chat[], notes: WidgetNotes): WidgetFeed {
  if (!owner) return { owner, chats: [], notes: [] };
  return {
    owner,
    chats: chats.filter(isImportant).slice(0, MAX_CHATS).map(chatEntry),
    notes: notes.ownerUserId === owner ? [...notes.notes].sort(compareNotes).slice(0, MAX_NOTES).map(noteEntry) : [],
  };
}

const isImportant = (chat: Chat): boolean =>
  chat.isMember !== false &&
  !chat.systemVirtual &&
  userOfPlaceholder(chat.id) === undefined &&
  (chat.pinned || chat.unread > 0);

const chatEntry = ({ id, name, unread, pinned, lastMessageId }: Chat) => ({
  id,
  title: name,
  unread: unread || 0,
  pinned: Boolean(pinned),
  lastMessageId: lastMessageId ?? '0',
});

const noteEntry = (note: WidgetNote) => ({ id: note.id, title: note.title || 'Заметка', reminderAt: dueAt(note) });

const dueAt = ({ reminder }: WidgetNote): string => (reminder && !reminder.fired ? reminder.at : '');

/** The next reminder comes first, then pinned notes, then the latest ones. */
function compareNotes(a: WidgetNote, b: WidgetNote): number {
  const [aDue, bDue] = [dueAt(a), dueAt(b)];
  if (aDue && bDue) return aDue.localeCompare(bDue);
  if (aDue || bDue) return aDue ? -1 : 1;
  return Number(b.pinned) - Number(a.pinned) || b.updatedAt.localeCompare(a.updatedAt);
}
