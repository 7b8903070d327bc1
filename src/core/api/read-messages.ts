import type { Message } from '../records/message';
import { transformMessage } from '../records/transform-message';
import { getSignedInUserId } from '../stores/signed-in-user';
import { recordsOf } from '../text/values';

/** One message of a reply, as the signed-in user sees it. */
export const readMessage = (record: unknown): Message => transformMessage(record, getSignedInUserId());

/** The messages of a page. An error page with status 200 must not pass for an empty history: it would wipe what is loaded. */
export function readMessageList(list: unknown): Message[] {
  if (!Array.isArray(list)) throw new Error('Не удалось загрузить сообщения');
  return recordsOf(list).map(readMessage);
}
