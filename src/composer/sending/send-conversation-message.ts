/** Shows a written message in its chat at once, and passes it to the outbox. */

import type { Attachment, Message } from '../../core/records/message';
import { useChatStore } from '../../core/stores/chat-store';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { buildOptimisticMessage, newestIdIn } from './optimistic-message';
import { hasContent, type OutboxEntry, persistOutboxRecord, type SendOptions } from './outbox';
import { persistAndSendMessage } from './send-outbox-message';
import { FAILED_MARKS } from './settle-send';

interface OutgoingMessage {
  text: string;
  attachments?: Attachment[];
  replyToId?: string;
  options?: SendOptions;
  /** Made here when missing. */
  clientId?: string;
}

/**
 * Sends a message to a chat; resolves with false when that failed. The chat shows the message before this function
 * returns. `onQueued` is called when the message is safely stored on this device.
 */
export async function sendConversationMessage(
  chatId: string,
  message: OutgoingMessage,
  onQueued?: () => void,
): Promise<boolean> {
  const { text, attachments = [], options } = message;
  if (!chatId || !hasContent({ text, attachments })) return false;
  const parts = options?.sendMode === 'individual' && attachments.length > 1 ? splitByFile(message) : [message];
  const isWhole = parts.length === 1;
  for (const part of parts) {
    const entry = createEntry(chatId, part, isWhole);
    useChatStore.getState().addMessage(chatId, buildOptimisticMessage(entry));
    if (!(await persistAndSendMessage(entry, isWhole ? onQueued : undefined))) return false;
  }
  if (!isWhole) onQueued?.();
  return true;
}

/** Leaves a text in its chat as an unsent message. The user can send or delete it. */
export function leaveUnsent(
  chatId: string,
  text: string,
  { topicId, parentMessageId }: Pick<Message, 'topicId' | 'parentMessageId'>,
): void {
  if (!text.trim()) return;
  const options = { topicId: topicId ?? undefined, parentMessageId: parentMessageId ?? undefined };
  const entry = createEntry(chatId, { text, options }, true);
  void persistOutboxRecord(entry);
  useChatStore.getState().addMessage(chatId, { ...buildOptimisticMessage(entry), ...FAILED_MARKS });
}

/** One message for each file. Only the first has the text and answers another message. */
const splitByFile = ({ attachments = [], options, ...first }: OutgoingMessage): OutgoingMessage[] =>
  attachments.map((file, index) => ({
    text: '',
    ...(index === 0 && first),
    options,
    attachments: [file],
    clientId: makeClientId({ index }),
  }));

function createEntry(chatId: string, message: OutgoingMessage, useGroup: boolean): OutboxEntry {
  const { text, attachments = [], replyToId, options, clientId = makeClientId() } = message;
  return {
    clientId,
    chatId,
    writtenAt: new Date().toISOString(),
    writtenAfterId: newestIdIn(chatId),
    text,
    attachments,
    replyToId,
    opts: options,
    useGroup,
    myId: getSignedInUserId(),
  };
}

/** The index makes the ids differ when one press on "send" makes several messages. */
export function makeClientId({ origin = 'pending', index }: { origin?: 'pending' | 'share'; index?: number } = {}) {
  const random = Math.random().toString(36).slice(2);
  return [origin, Date.now(), index, random].filter((part) => part !== undefined).join('-');
}
