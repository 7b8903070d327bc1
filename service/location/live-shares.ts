import { timingSafeEqual } from 'node:crypto';
import { isRecord, readText, readTime } from '../http/read.ts';
import type { Service } from '../service.ts';
import { badRequest } from '../http/api-error.ts';
import type { AttachmentRecord, ChatRow, MessageRow } from '../state/records.ts';
import { peopleIn } from '../chats/announce.ts';

/** A position that a user shares for a limited time. The message shows its last point. */
export interface LiveShareRow {
  shareId: string;
  chatId: number;
  messageId: number;
  senderId: number;
  /** The sender's session. When it ends, the share ends too. */
  sessionId?: number;
  /** Allows the sender's device to report points without a session. Nobody else may know it. */
  refreshToken?: string;
  expiresAt: string;
  stoppedAt?: string;
}

export interface Fix {
  lat: number;
  lng: number;
  accuracy?: number;
  measuredAt?: string;
}

const table = (service: Service) => service.state.table<string, LiveShareRow>('liveShares');
const keyOf = (chatId: number, shareId: string) => `${chatId}:${shareId}`;

export const findLiveShare = (service: Service, chatId: number, shareId: string) =>
  table(service).get(keyOf(chatId, shareId));

/** In groups and channels, the sender cannot know who would see the position. */
export function refuseCrowds({ type }: ChatRow, attachments: readonly AttachmentRecord[]): void {
  if ((type === 'group' || type === 'channel') && attachments.some(({ meta }) => meta?.live === true)) {
    throw badRequest('Онлайн-геолокацией можно делиться только в личном чате');
  }
}

/** Starts a share if the message contains one. The token is only in the request, never in the message. */
export function startLiveShare(
  service: Service,
  message: MessageRow,
  { sentAttachments, sessionId }: { sentAttachments?: unknown; sessionId?: number } = {},
): void {
  const meta = message.attachments[0]?.meta;
  const shareId = readText(meta?.shareId, 200);
  if (!message.senderId || !meta?.live || !shareId || findLiveShare(service, message.chatId, shareId)) return;
  const sent: unknown = Array.isArray(sentAttachments) ? sentAttachments[0] : undefined;
  const secret = isRecord(sent) && isRecord(sent.meta) ? readText(sent.meta.refreshToken, 200) : '';
  table(service).set(keyOf(message.chatId, shareId), {
    shareId,
    chatId: message.chatId,
    messageId: message.id,
    senderId: message.senderId,
    sessionId,
    refreshToken: secret || undefined,
    expiresAt: readTime(meta.expiresAt) ?? new Date().toISOString(),
  });
}

export function holdsToken({ refreshToken }: LiveShareRow, token: string): boolean {
  const [known, given] = [Buffer.from(refreshToken ?? ''), Buffer.from(token)];
  return known.length > 0 && known.length === given.length && timingSafeEqual(known, given);
}

/** The last point, in the form that the chat shows. */
export function locationOf(service: Service, { messageId }: LiveShareRow): Record<string, unknown> | undefined {
  return service.chats.message(messageId)?.attachments[0]?.meta;
}

/** Stores a new point and tells the chat. */
export function moveLiveShare(service: Service, share: LiveShareRow, { measuredAt, ...point }: Fix): void {
  const now = new Date().toISOString();
  change(service, share, { ...point, updatedAt: measuredAt ?? now, receivedAt: now });
}

/** Ends a share permanently. A second call does nothing. */
export function stopLiveShare(service: Service, share: LiveShareRow): void {
  if (share.stoppedAt) return;
  share.stoppedAt = new Date().toISOString();
  delete share.refreshToken;
  change(service, share, { live: false, stoppedAt: share.stoppedAt });
}

/** Ends the shares that have expired or whose device is signed out. */
export function stopOrphanedShares(service: Service): void {
  const now = new Date().toISOString();
  for (const share of table(service).values()) {
    if (share.stoppedAt || (share.expiresAt > now && isSignedIn(service, share))) continue;
    stopLiveShare(service, share);
    service.state.changed();
  }
}

/** Ends what two people share with each other in a chat, because one of them has blocked the other. */
export function stopSharesIn(service: Service, { id }: ChatRow): void {
  for (const share of table(service).values()) if (share.chatId === id) stopLiveShare(service, share);
}

const isSignedIn = (service: Service, { senderId, sessionId }: LiveShareRow): boolean =>
  sessionId === undefined || service.sessions.ofUser(senderId).some(({ id }) => id === sessionId);

function change(service: Service, { chatId, messageId }: LiveShareRow, changes: Record<string, unknown>): void {
  const attachment = service.chats.message(messageId)?.attachments[0];
  if (!attachment) return;
  attachment.meta = { ...attachment.meta, ...changes };
  const location = attachment.meta;
  service.hub.emitEach(peopleIn(service, chatId), 'location:live', () => ({ chatId, messageId, location }));
}
