/** Messages that are sent at once, without the text field: places, contacts, stickers and polls. */

import { findTopicFor } from '../chats/topics-api';
import { createMessageOnce } from '../core/api/create-once';
import { readMessage } from '../core/api/read-messages';
import type { Chat } from '../core/records/chat';
import { isPlaceholderId } from '../core/records/chat-id';
import type { Attachment } from '../core/records/message';
import { useChatStore } from '../core/stores/chat-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { createLiveLocationRefreshToken, prepareLiveLocation } from '../location/live-location';
import { buildMapLink } from '../location/map-links';
import { keepShare } from '../location/stored-shares';
import { isAndroidApp } from '../platform/app-kind';
import { getCurrentLocation } from '../platform/browser/geolocation';
import { type NewPoll, postPoll } from '../polls/polls-api';
import type { ComposerTools } from './attachments';
import type { ComposerTarget } from './send-composer-message';
import { createRealChat, showRealChat } from './sending/real-chat';

/** Sends the given point, or this device's position. The user sees an error message before this fails. */
export async function sendLocation(tools: ComposerTools, point?: { lat: number; lng: number }): Promise<void> {
  try {
    const { lat, lng } = point ?? (await getCurrentLocation());
    await sendOrFail(tools, { kind: 'location', url: buildMapLink(lat, lng), meta: { lat, lng } });
  } catch (error) {
    tools.fail(error, 'Не удалось отправить геопозицию');
    throw error;
  }
}

const ENDLESS = '9999-12-31T23:59:59.999Z';
const LIVE_MINUTES = [0, 15, 60, 480];
const FRESH = { maximumAgeMs: 1000, timeoutMs: 18_000 };

/** Live positions are only for private chats. In groups and channels the user cannot know who would follow. */
export const mayShareLiveLocation = ({ kind }: Chat): boolean => kind === 'dm' || kind === 'secret';

/**
 * Sends the card of a live position that lasts for this many minutes. 0 means until the user stops it. The points
 * follow when the service has the card. The user sees an error message before this fails, and can give up until the
 * position is known.
 */
export async function sendLiveLocation(tools: ComposerTools, minutes: number, isGivenUp: () => boolean): Promise<void> {
  if (!mayShareLiveLocation(tools.chat)) {
    const refusal = new Error('Онлайн-геолокацией можно делиться только в личном чате');
    tools.setError(refusal.message);
    throw refusal;
  }
  try {
    if (!LIVE_MINUTES.includes(minutes)) throw new Error(`Unknown duration: ${minutes}`);
    let fix = await getCurrentLocation(FRESH);
    await prepareLiveLocation();
    // The position may be old after the questions about permissions.
    if (isAndroidApp()) fix = await getCurrentLocation(FRESH);
    if (isGivenUp()) return;
    const { lat, lng, accuracy, measuredAt } = fix;
    const shareId = crypto.randomUUID();
    const expiresAt = minutes === 0 ? ENDLESS : new Date(Date.now() + minutes * 60_000).toISOString();
    // The card reaches other people, caches and exports. So the refresh token is stored separately.
    keepShare({
      chatId: tools.chat.id,
      shareId,
      expiresAt,
      refreshToken: createLiveLocationRefreshToken(),
      ownerId: getSignedInUserId() ?? '',
      isWaiting: true,
    });
    const meta = {
      lat,
      lng,
      accuracy,
      live: true,
      indefinite: minutes === 0,
      shareId,
      expiresAt,
      updatedAt: measuredAt,
    };
    await sendOrFail(tools, { kind: 'location', url: buildMapLink(lat, lng), meta });
  } catch (error) {
    tools.fail(error, 'Не удалось начать передачу геолокации');
    throw error;
  }
}

interface SharedContact {
  name: string;
  phone: string;
}

/** Sends names and numbers of people. People without a name and number are left out. */
export function shareContact({ onSend, replyTo }: ComposerTarget, contacts: readonly SharedContact[]): void {
  const attachments = contacts.filter(({ name, phone }) => name || phone).map(describeContact);
  // A failed message stays in the chat and shows its error there.
  if (attachments.length > 0) void onSend?.('', attachments, replyTo?.id);
}

function describeContact({ name, phone }: SharedContact): Attachment {
  const number = phone.replace(/[^\d+]/g, '');
  return {
    kind: 'contact',
    url: number && `tel:${number}`,
    name: name || undefined,
    meta: { name: name || undefined, phone: phone || undefined },
  };
}

interface SentSticker {
  id: string;
  url: string;
  name?: string;
  /** The folder name of the sticker's pack. */
  packId: string;
}

export function sendSticker({ onSend, replyTo }: ComposerTarget, { id, url, name, packId }: SentSticker): void {
  void onSend?.('', [{ kind: 'sticker', url, name: name || id, meta: { stickerId: id, packId } }], replyTo?.id);
}

/** Creates a poll in the open chat, topic or comments. `onCreated` closes its form. Fails like other requests. */
export async function createPoll(
  { chat, sendContext }: ComposerTools,
  poll: NewPoll,
  onCreated: () => void,
): Promise<void> {
  const realChat = isPlaceholderId(chat.id) ? await createRealChat(chat.id) : chat;
  const message = await createMessageOnce({
    chatId: realChat.id,
    parentMessageId: sendContext?.parentMessageId,
    wish: ['poll', poll, sendContext?.topicId],
    pick: (messages) => messages.find((one) => one.poll?.question === poll.question),
    create: async () => {
      const topicId = (await findTopicFor(realChat.id, { ...sendContext })) ?? undefined;
      const reply = await postPoll(realChat.id, { ...poll, ...sendContext, topicId });
      const created = readMessage(reply.message);
      return { ...created, poll: created.poll ?? reply.poll };
    },
  });
  onCreated();
  // This must not happen earlier: a new chat has a new composer, and text in the old one would be lost.
  if (realChat !== chat) showRealChat(chat.id, realChat);
  if (message.id) useChatStore.getState().addMessage(realChat.id, message);
}

async function sendOrFail({ onSend, replyTo }: ComposerTarget, attachment: Attachment): Promise<void> {
  if (!(await onSend?.('', [attachment], replyTo?.id))) throw new Error('Not sent');
}
