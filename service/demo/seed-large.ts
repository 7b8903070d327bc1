import { createChat } from '../chats/create-chat.ts';
import { storeMessage } from '../messages/store-message.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { createCrowd } from './crowd.ts';

export interface LargeSize {
  /** The number of chats in the list. Every tenth one is a group. */
  chats: number;
  /** The number of messages in the newest chat. */
  messages: number;
  /** The number of messages in the other chats. One by default. */
  otherMessages?: number;
}

const WORDS =
  'вода лодка утро доска ключ окно лампа берег дорога чай письмо полка ветер мост яблоко снег гвоздь поезд песня дом'.split(
    ' ',
  );
const MINUTE_MS = 60_000;

/** Fills a service for measurements, with one user who has very many chats. The texts are always the same. */
export function seedLarge(
  service: Service,
  { chats, messages, otherMessages = 1 }: LargeSize,
): { user: UserRow; longChatId: number } {
  const [user, ...peers] = createCrowd(service, chats + 1);
  if (!user) throw new Error('nobody to fill the service for');
  const start = Date.now() - (chats * otherMessages + messages) * MINUTE_MS;
  let moment = 0;
  const say = (chatId: number, senderId: number) => {
    moment += 1;
    const body = Array.from({ length: 3 + (moment % 17) }, (_, index) => WORDS[(moment * 7 + index * 3) % 20]).join(
      ' ',
    );
    storeMessage(service, { chatId, senderId, body, createdAt: new Date(start + moment * MINUTE_MS).toISOString() });
  };

  let longChatId = 0;
  for (const [index, peer] of peers.entries()) {
    const members = [{ userId: user.id }, { userId: peer.id }];
    const isGroup = index % 10 === 0;
    const chat = createChat(
      service,
      isGroup ? { type: 'group', title: `Группа ${index + 1}`, members } : { type: 'private', members },
    );
    longChatId = chat.id;
    const length = peer === peers.at(-1) ? messages : otherMessages;
    for (let count = 0; count < length; count += 1) say(chat.id, (index + count) % 3 ? peer.id : user.id);
  }
  service.state.changed();
  return { user, longChatId };
}
