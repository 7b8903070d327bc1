/** Requests of the open chat, beside those for its pages of messages. */

import { apiClient } from '../core/api/api-client';
import { apiFetch, type ApiFetchOptions } from '../core/api/api-fetch';
import type { MessagesPage } from '../core/api/message-pages';
import { chatPath } from '../core/api/paths';
import { readMessageList } from '../core/api/read-messages';
import { socketApiRequest } from '../core/api/socket-request';
import { asRecord, recordsOf } from '../core/text/values';

/** The newest comments on a post of a channel, and how many there are where the service counts them. */
export async function fetchComments(postId: string): Promise<{ page: MessagesPage; commentCount: number | null }> {
  const path = `/messages/${encodeURIComponent(postId)}/comments?limit=100`;
  const reply = asRecord(await socketApiRequest({ path, fallbackOnSocketFailure: true }));
  const count = Number(reply.commentCount ?? Number.NaN);
  return {
    page: {
      messages: readMessageList(reply.messages ?? []),
      prevCursor: reply.prevCursor ? String(reply.prevCursor) : null,
    },
    commentCount: Number.isFinite(count) ? count : null,
  };
}

/** What the service knows of the files of messages that it still works on: a record a file. */
export async function fetchMediaStatus(
  chatId: string,
  messageIds: readonly string[],
  options: Pick<ApiFetchOptions, 'signal' | 'canSend'>,
): Promise<Record<string, unknown>[]> {
  const body = JSON.stringify({ messageIds });
  const path = chatPath(chatId, 'media-status');
  const reply = await apiFetch(path, { method: 'POST', cache: 'no-store', body, ...options });
  return recordsOf(asRecord(reply).attachments);
}

/** Counts posts as viewed. Resolves with false when the service does not count views in this channel. */
export async function reportChannelViews(channelId: string, messageIds: readonly string[]): Promise<boolean> {
  const { data } = await apiClient.post(`/channels/${encodeURIComponent(channelId)}/views`, { messageIds });
  return asRecord(data).trackingAvailable !== false;
}

export async function setMessagePinned(
  chatId: string,
  messageId: string,
  pin: { pinned: boolean; scope: 'all' | 'me' },
): Promise<void> {
  const path = chatPath(chatId, 'pins', messageId);
  await socketApiRequest({ method: 'POST', path, body: pin });
}
