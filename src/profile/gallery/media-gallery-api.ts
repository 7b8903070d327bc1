import { chatPath } from '../../core/api/paths';
import { socketApiRequest } from '../../core/api/socket-request';
import { asRecord, recordsOf, toNumber, toText } from '../../core/text/values';
import type { MediaGalleryKind } from './media-gallery-tabs';
import { readShownName } from '../../core/text/shown-name';

/** A file or link that was sent in a chat. */
export interface ChatMediaItem {
  id: string;
  kind: string;
  /** The address of the file, or the link itself. */
  url: string;
  name?: string;
  size?: number | string;
  mime?: string;
  messageId?: string;
  createdAt?: string;
  sender?: string;
  /** The duration of audio, in seconds. */
  duration: number;
  /** The text of the message that contains the link. */
  text: string;
}

export interface ChatMediaPage {
  items: ChatMediaItem[];
  /** The cursor of the next page; missing on the last page. */
  nextCursor?: number;
}

const PAGE_SIZE = 36;

export async function getChatMedia(chatId: string, kind: MediaGalleryKind, cursor?: number): Promise<ChatMediaPage> {
  const query = new URLSearchParams({ kind, ...(cursor && { cursor: String(cursor) }), limit: String(PAGE_SIZE) });
  const reply = asRecord(await socketApiRequest({ path: `${chatPath(chatId, 'media')}?${query}` }));
  const own = recordsOf(reply.items).filter((item) => !item.chatId || toText(item.chatId) === chatId);
  const nextCursor = toNumber(reply.nextCursor);
  // A repeated cursor means that there are no more pages.
  return { items: own.map(readItem), nextCursor: nextCursor && nextCursor !== cursor ? nextCursor : undefined };
}

function readItem(item: Record<string, unknown>): ChatMediaItem {
  const sender = asRecord(item.sender);
  return {
    id: toText(item.id) ?? '',
    kind: toText(item.kind) ?? '',
    url: toText(item.url) ?? '',
    name: readShownName(item.name) || undefined,
    size: typeof item.size === 'number' ? item.size : toText(item.size),
    mime: toText(item.mime),
    messageId: toText(item.messageId),
    createdAt: toText(item.createdAt),
    sender: readShownName(sender.username) || toText(sender.login),
    duration: toNumber(asRecord(item.meta).duration),
    text: toText(item.body) ?? '',
  };
}
