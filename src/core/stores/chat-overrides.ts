/** Pins and archive moves that the user just made, and that older records of the service must not undo. */

import type { Chat } from '../records/chat';

const PIN_MS = 30_000;
const ARCHIVE_MS = 120_000;

interface Override<Fields> {
  fields: Fields;
  until: number;
}

const pinOverrides = new Map<string, Override<Pick<Chat, 'pinned' | 'pinnedAt'>>>();
const archiveOverrides = new Map<string, Override<Pick<Chat, 'archived'>>>();

/** Notes a pin and gives the fields that show it. */
export function overridePin(chatId: string, pinned: boolean, now = Date.now()): Pick<Chat, 'pinned' | 'pinnedAt'> {
  const fields = { pinned, pinnedAt: pinned ? new Date(now).toISOString() : null };
  pinOverrides.set(chatId, { fields, until: now + PIN_MS });
  return fields;
}

export function overrideArchive(chatId: string, archived: boolean, now = Date.now()): Pick<Chat, 'archived'> {
  archiveOverrides.set(chatId, { fields: { archived }, until: now + ARCHIVE_MS });
  return { archived };
}

export function forgetOverrides(): void {
  pinOverrides.clear();
  archiveOverrides.clear();
}

/** The chat as the user left it. An override ends with its time, or once the service says the same. */
export function applyLocalOverrides(chat: Chat, now = Date.now()): Chat {
  const pin = pinOverrides.get(chat.id);
  const archive = archiveOverrides.get(chat.id);
  if (!pin && !archive) return chat;

  const agreesOnPin = pin?.fields.pinned === chat.pinned && (!chat.pinned || Boolean(chat.pinnedAt));
  const agreesOnArchive = archive?.fields.archived === Boolean(chat.archived);
  if (pin && (agreesOnPin || pin.until <= now)) pinOverrides.delete(chat.id);
  if (archive && (agreesOnArchive || archive.until <= now)) archiveOverrides.delete(chat.id);
  return { ...chat, ...pinOverrides.get(chat.id)?.fields, ...archiveOverrides.get(chat.id)?.fields };
}
