import type { Message } from '../records/message';
import { transformMessage } from '../records/transform-message';
import { getSignedInUserId } from '../stores/signed-in-user';
import { recordsOf } from '../text/values';

/** One message of a reply, as the signed-in user sees it. */
export const readMessage = (record: unknown): Message => transformMessage(record, getSignedInUserId());

/**
 * Reads the messages of a page. An error page with status 200 must not count as an empty history: it would delete the
 * loaded messages.
 */
export function readMessageList(list: unknown): Message[] {
  if (!Array.isArray(list)) throw new Error('Не удалось загрузить сообщения');
  return recordsOf(list).map(readMessage);
}
