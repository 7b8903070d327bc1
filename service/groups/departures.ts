/*
 * Remembers when departed users had joined, with one row per chat and user, so leaving again
 * replaces the row. Rows stay after a return, so readers must skip current members themselves.
 */
import type { Service } from '../service.ts';
import type { MemberRow } from '../state/records.ts';

/** A user who has unsubscribed from a channel. */
type DepartureRow = Pick<MemberRow, 'chatId' | 'userId' | 'joinedAt'>;

const table = (service: Service) => service.state.table<string, DepartureRow>('departures');

export const departures = (service: Service, chatId: number) =>
  [...table(service).values()].filter((one) => one.chatId === chatId);

export function rememberDeparture(service: Service, { chatId, userId, joinedAt }: MemberRow): void {
  table(service).set(`${chatId}:${userId}`, { chatId, userId, joinedAt });
}
