import type { Connection } from '../realtime/hub.ts';
import type { Service } from '../service.ts';

/** Devices repeat every 15 s that a chat is in front. */
const VALID_MS = 40_000;

const openChats = new WeakMap<Connection, { chatId: number; seenAt: number }>();

export function setOpenChat(connection: Connection, chatId: number | undefined): void {
  if (chatId === undefined) openChats.delete(connection);
  else openChats.set(connection, { chatId, seenAt: Date.now() });
}

/** Whether somebody has this chat before their eyes on one of their devices. */
export function isWatching(service: Service, userId: number, chatId: number): boolean {
  return service.hub.connectionsOf(userId).some((connection) => {
    const open = openChats.get(connection);
    return open?.chatId === chatId && open.seenAt + VALID_MS > Date.now();
  });
}
