import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';

/** The people who share a private or secret chat with the user. */
export function peersOf(service: Service, userId: number): UserRow[] {
  const peers = new Set<number>();
  for (const { chatId } of service.chats.membershipsOf(userId)) {
    const type = service.chats.chat(chatId)?.type;
    if (type !== 'private' && type !== 'secret') continue;
    for (const member of service.chats.membersOf(chatId)) if (member.userId !== userId) peers.add(member.userId);
  }
  return [...peers].map((id) => service.users.get(id)).filter((user) => user !== undefined);
}
