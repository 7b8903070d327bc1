/** Deletes messages. They disappear at once, and come back when the service refuses. */

import { discardOutboxMessage, keepDeletion } from '../composer/sending/withdrawals';
import { errorStatus, messageOf } from '../core/api/api-errors';
import { type DeleteScope, deleteMessageAndMedia, deleteMessagesAndMediaBulk } from '../core/api/message-deletion';
import type { Chat } from '../core/records/chat';
import type { Message } from '../core/records/message';
import { keepTrying } from '../core/on-return';
import { findAgain, findChat, findMessage, useChatStore } from '../core/stores/chat-store';
import { removeWhile } from '../core/stores/remove-while';
import { asRecord, recordsOf } from '../core/text/values';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { uploadQueue } from '../upload/upload-queue';
import { deleteScopeFor, isForeignComment } from './delete-rights';

export async function deleteConversationMessage(chatId: string, asked: Message, scope: DeleteScope): Promise<void> {
  const chat = findChat(chatId);
  const message = upToDate(chatId, asked);
  if (!chat || isForeignComment(message, chat) || cancelUploadOf(message)) return;
  const bringBackCount = scope === 'all' ? lowerCommentCount(chatId, message) : undefined;
  stopWorkFor(chatId, [message], scope);
  const send = () => deleteMessageAndMedia(chatId, message, scope).catch(acceptGone);
  try {
    const reply = await keepDeletion(chatId, [message], scope, () => removeWhile(chatId, [message], send));
    if (scope === 'all') takeCommentCount(chatId, reply);
  } catch (error) {
    bringBackCount?.();
    tellRefusal(chat, messageOf(error, 'Не удалось удалить сообщение'));
  }
}

/** With the scope "all", a message is deleted for everybody if the user has that right, and else only for the user. */
export async function deleteMessagesBulk(
  chatId: string,
  messages: readonly Message[],
  scope: DeleteScope,
): Promise<void> {
  const chat = findChat(chatId);
  const present = messages.map((message) => upToDate(chatId, message));
  const wanted = chat ? present.filter((message) => !isForeignComment(message, chat)) : [];
  const deleted = wanted.filter((message) => !cancelUploadOf(message));
  if (!chat || deleted.length === 0) return;
  stopWorkFor(chatId, deleted, scope);

  const request = async (part: Message[], partScope: DeleteScope): Promise<{ keptCount: number; failure?: string }> => {
    if (part.length === 0) return { keptCount: 0 };
    const keptIn = ({ failed }: Record<string, unknown>) =>
      new Set(recordsOf(failed).map(({ messageId }) => String(messageId)));
    try {
      const send = () => deleteMessagesAndMediaBulk(chatId, part, partScope).catch(acceptGone);
      const remove = () => removeWhile(chatId, part, send, keptIn);
      const keptIds = keptIn(await keepDeletion(chatId, part, partScope, remove));
      return { keptCount: part.filter(({ id }) => keptIds.has(id)).length };
    } catch (error) {
      return { keptCount: 0, failure: messageOf(error, 'Не удалось удалить сообщения') };
    }
  };
  const isForAll = (message: Message) => scope === 'all' && deleteScopeFor(message, chat) === 'all';
  const results = await Promise.all([
    request(deleted.filter(isForAll), 'all'),
    request(
      deleted.filter((message) => !isForAll(message)),
      'me',
    ),
  ]);

  const keptCount = results.reduce((sum, result) => sum + result.keptCount, 0);
  if (keptCount > 0) tellRefusal(chat, `Не удалось удалить сообщений: ${keptCount}`);
  for (const failure of new Set(results.flatMap((result) => result.failure ?? []))) tellRefusal(chat, failure);
}

/** While the user was asked, the message may have been sent. Then the others have it, and the service has to delete it. */
const upToDate = (chatId: string, message: Message): Message => findAgain(chatId, message.id) ?? message;

/** Cancels a message whose files are still being uploaded. The service does not know it yet. */
function cancelUploadOf({ id, clientId = id }: Message): boolean {
  const isWaiting = uploadQueue.holds(clientId);
  if (isWaiting) uploadQueue.cancel(clientId);
  return isWaiting;
}

/** Ends what still goes on for messages that are being deleted. */
function stopWorkFor(chatId: string, messages: readonly Message[], scope: DeleteScope): void {
  // Nobody should get a message that has not arrived yet.
  for (const { id, clientId = id } of messages) discardOutboxMessage(clientId, id === clientId ? 'all' : scope);
  for (const message of messages) void stopSharing(chatId, message);
}

/** Stops a live position, because the user could not stop it without its message. Never fails. */
async function stopSharing(chatId: string, { from, location }: Message): Promise<void> {
  if (from !== 'me' || !location?.live || !location.shareId) return;
  const { stopLiveLocation } = await keepTrying(() => import('../location/live-location'));
  await stopLiveLocation(chatId, location.shareId).catch(() => {
    // This device sends no more positions, and the service ends the share on its own.
  });
}

/** Lowers the number of comments of a post. The returned function undoes this, unless the service sent a new number. */
function lowerCommentCount(chatId: string, { parentMessageId }: Message): (() => void) | undefined {
  const before = parentMessageId ? findMessage(chatId, parentMessageId)?.commentCount : undefined;
  if (!parentMessageId || !before) return undefined;
  const { patchMessage } = useChatStore.getState();
  patchMessage(chatId, parentMessageId, { commentCount: before - 1 });
  return () => {
    const isUntouched = findMessage(chatId, parentMessageId)?.commentCount === before - 1;
    if (isUntouched) patchMessage(chatId, parentMessageId, { commentCount: before });
  };
}

function takeCommentCount(chatId: string, reply: unknown): void {
  const { parentMessageId, parentCommentCount, deletedForMe } = asRecord(asRecord(reply).message);
  const commentCount = Number(parentCommentCount ?? Number.NaN);
  if (!parentMessageId || deletedForMe || !Number.isFinite(commentCount)) return;
  useChatStore.getState().patchMessage(chatId, String(parentMessageId), { commentCount: Math.max(0, commentCount) });
}

/** Takes it as a success when the message was already deleted. Throws every other error again. */
function acceptGone(error: unknown): Record<string, unknown> {
  if (errorStatus(error) === 404 && /сообщени[ея]\s+не\s+найден[оы]/i.test(messageOf(error, ''))) return {};
  throw error;
}

const tellRefusal = ({ id, name }: Chat, body: string) =>
  showInAppToast({ title: name, body, tone: 'error', chatId: id });
