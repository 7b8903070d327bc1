import type { Connection } from '../realtime/hub.ts';
import type { Service } from '../service.ts';

/** Devices repeat every 15 s which chat they show. */
const VALID_MS = 40_000;

const openChats = new WeakMap<Connection, { chatId: number; seenAt: number }>();

export function setOpenChat(connection: Connection, chatId: number | undefined): void {
  if (chatId === undefined) openChats.delete(connection);
  else openChats.set(connection, { chatId, seenAt: Date.now() });
}

/** Whether the user is looking at this chat on any device. */
export function isWatching(service: Service, userId: number, chatId: number): boolean {
  return service.hub.connectionsOf(userId).some((connection) => {
    const open = openChats.get(connection);
    return open?.chatId === chatId && open.seenAt + VALID_MS > Date.now();
  });
}
