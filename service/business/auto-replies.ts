import { publishMessage } from '../messages/publish-message.ts';
import { isOfficialLogin } from '../people/official-accounts.ts';
import type { Service } from '../service.ts';
import type { MessageRow } from '../state/records.ts';
import { businesses } from './business-rows.ts';
import { closedSince } from './work-hours.ts';

/** Greets new customers of a business, and tells customers once per closing time that the business is closed. */
export function answerForBusiness(service: Service, message: MessageRow): void {
  const { chatId, senderId, automatic } = message;
  const writer = service.users.get(senderId ?? 0);
  if (automatic || !writer || isOfficialLogin(writer.login)) return;
  if (service.chats.chat(chatId)?.type !== 'private') return;
  const owner = service.chats.membersOf(chatId).find(({ userId }) => userId !== writer.id);
  const business = owner && businesses(service).get(owner.userId);
  if (!business) return;

  const answer = (body: string) => publishMessage(service, { chatId, senderId: owner.userId, body, automatic: true });
  const { greeting, away, profile } = business;
  const before = service.chats.history(chatId).filter(({ id }) => id !== message.id);
  if (greeting?.enabled && greeting.text && before.length === 0) answer(greeting.text);

  const since = closedSince(profile?.workHours ?? {}, new Date());
  const isTold = before.some(
    (one) => one.automatic && one.body === away?.text && new Date(one.createdAt) >= (since ?? 0),
  );
  if (away?.enabled && away.text && since && !isTold) answer(away.text);
}
