/** The texts that announce a new message. */

import { readEventChat } from '../../core/realtime/chat-events';
import type { MessageEvent } from '../../core/realtime/event-readers';
import type { Chat } from '../../core/records/chat';
import { findChat } from '../../core/stores/chat-store';
import { introduceText, notificationMessagePreview, previewText } from '../../core/text/preview-text';
import { asRecord, firstOf, toNumber, toText } from '../../core/text/values';
import { HIDDEN_TEXT, isFlagSet, isHiddenText } from '../push-content/push-data';

export interface MessageNotice {
  chatId: string;
  /** 0 when the message has no number. */
  messageId: number;
  title: string;
  body: string;
  /** Whether the sender has chosen "Без уведомления". */
  isSilent: boolean;
  /** The post, when the message is a comment. */
  parentMessageId?: string;
}

/** The chat of an event: from the store, or else from the event itself. */
export function chatOfEvent({ chatId, chatRecord }: MessageEvent): Chat | undefined {
  return findChat(chatId) ?? (chatRecord && readEventChat(chatRecord)) ?? undefined;
}

export function messageNoticeOf(
  payload: unknown,
  event: MessageEvent,
  chat: Chat | undefined,
  showsText: boolean,
): MessageNotice {
  const { chatId, message, parentMessageId } = event;
  const payloadRecord = asRecord(payload);
  const record = { ...payloadRecord, ...asRecord(payloadRecord.message) };
  const rawText = toText(firstOf(record, 'body', 'text')) ?? message.text;
  const isHidden = !showsText || chat?.kind === 'secret' || isHiddenText(record, rawText);
  const isCrowd = chat?.kind === 'group' || chat?.kind === 'channel';
  const text = notificationMessagePreview(message, previewText(message.text));
  const withAuthor = isCrowd && message.author ? introduceText(message.author, text) : text;
  return {
    chatId,
    messageId: toNumber(message.id),
    title: chat?.name || 'Таво.Чат',
    body: isHidden ? HIDDEN_TEXT : withAuthor,
    isSilent: isFlagSet(record.silent),
    parentMessageId: parentMessageId || undefined,
  };
}
