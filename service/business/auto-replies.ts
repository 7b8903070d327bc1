/*
 * Decides after a message in a private chat whether the business on the other side answers by
 * itself. Greeting and closing notice are judged separately, so a first message outside working
 * hours can get both.
 */
import { publishMessage } from '../messages/publish-message.ts';
import { isOfficialLogin } from '../people/official-accounts.ts';
import type { Service } from '../service.ts';
import type { MessageRow } from '../state/records.ts';
import { businesses } from './business-rows.ts';
import { closedSince, dayBefore } from './work-hours.ts';

/**
 * Greets new customers of a business, and tells customers once per closing time that the business is closed, but none to
 * whom its owner is writing nevertheless.
 */
export function answerForBusiness(service: Service, message: MessageRow): void {
  const { chatId, senderId, automatic } = message;
  const writer = service.users.get(senderId ?? 0);
  // The answers below are marked as automatic, so two businesses can't keep answering each other.
  if (automatic || !writer || isOfficialLogin(writer.login)) return;
  if (service.chats.chat(chatId)?.type !== 'private') return;
  const owner = service.chats.membersOf(chatId).find(({ userId }) => userId !== writer.id);
  const business = owner && businesses(service).get(owner.userId);
  if (!business) return;

  const answer = (body: string) => publishMessage(service, { chatId, senderId: owner.userId, body, automatic: true });
  const { greeting, away, profile } = business;
  // Without the current message, an empty history means that this is the first one in the chat.
  const before = service.chats.history(chatId).filter(({ id }) => id !== message.id);
  if (greeting?.enabled && greeting.text && before.length === 0) answer(greeting.text);

  const now = new Date();
  const since = closedSince(profile?.workHours ?? {}, now);
  if (!away?.enabled || !away.text || !since) return;
  // Since closing, either the same notice has been sent, or the owner has written in person, no
  // earlier than `dayBefore(now)`. A notice with a changed text is sent again.
  const isServed = before.some((one) => {
    if (one.senderId !== owner.userId || new Date(one.createdAt) < since) return false;
    return one.automatic ? one.body === away.text : new Date(one.createdAt) >= dayBefore(now);
  });
  if (!isServed) answer(away.text);
}
