/*
 * Sets and takes back the user's own reactions, showing the change before the service confirms it.
 * A toggle that passes the checks gives `messageChanges` two things: a patch for the shown message
 * and a function that sends the request. The answer of the service then goes to the chat store,
 * while a refusal ends in a notice. Added emojis are also remembered in local storage, and a map
 * in memory holds the tap times by which a double click is recognised.
 */
import { errorStatus, messageOf } from '../../core/api/api-errors';
import { addReaction } from '../../core/api/message-actions-api';
import { isRecent } from '../../core/is-recent';
import { moment } from '../../core/moment';
import { DEFAULT_QUICK_REACTIONS, reactionEmoji } from '../../core/reactions';
import type { Message, Reaction } from '../../core/records/message';
import { findHome, messageChanges, useChatStore, withChangesSince } from '../../core/stores/chat-store';
import { patched } from '../../core/stores/record-changes';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isNumericId } from '../../core/text/ids';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import { showInAppToast } from '../../ui/layers/in-app-toast';

const RECENT_REACTIONS_KEY = 'chat-recent-reactions';

const RECENT_REACTIONS_MAX = 16;
const QUICK_REACTIONS_MAX = 7;
const TOGGLE_PAUSE_MS = 350;
const TOGGLE_TIMES_MAX = 500;

/** When each reaction was last set or taken back. A second click right after the first changes nothing. */
const toggleTimes = new Map<string, number>();

/** The short row of reactions: the user's own choice first, filled up with the usual ones. */
export function quickReactionList(chosen: readonly string[] | undefined): string[] {
  // Names such as 'heart' become emojis here, and entries that yield nothing are dropped.
  const own = (chosen ?? []).map(reactionEmoji).filter(Boolean);
  // A set keeps the first place of each value, so a chosen emoji that is also a usual one stays in
  // front and appears once.
  return [...new Set([...own, ...DEFAULT_QUICK_REACTIONS])].slice(0, QUICK_REACTIONS_MAX);
}

/** Adds the user's reaction or takes it back. */
export function toggleReaction(messageId: string, emoji: string): void {
  const userId = Number(getSignedInUserId());
  // The repeat check stands last because it also records the tap; a call that fails the earlier
  // checks leaves no time behind.
  if (!userId || !isNumericId(messageId) || isRepeat(`${messageId}:${emoji}`)) return;
  const home = findHome(messageId);
  if (!home) return;
  const { chat, message } = home;
  if (message.localOnly) {
    showInAppToast({
      id: `offline-action-${messageId}`,
      title: 'Действие пока недоступно',
      body: 'Отсутсвует интернет',
      tone: 'error',
      chatId: chat.id,
    });
    return;
  }

  // Decided once, at the tap. Both the patch and the request aim at this state, even if the
  // message changes in the meantime.
  const isAdded = !hasOwnReaction(message, userId, emoji);
  if (isAdded) recordRecentReaction(emoji);
  // States the wanted result and doesn't flip, so applying it to a message that already has the
  // change alters nothing.
  const react = patched(({ reactions }: Message) => ({
    reactions: withOwnReaction(reactions, userId, { emoji, isAdded }),
  }));
  const send = async () => {
    // The request only toggles. When the service has refused the reaction, there is nothing to take back.
    const met = messageChanges.before(messageId, react);
    const isDone = met !== undefined && hasOwnReaction(met, userId, emoji) === isAdded;
    // Example: 🔥 is added and quickly taken back, but the service refuses the adding. The message
    // before the second change has no 🔥, which is already the wanted state. A request would add
    // it.
    if (!isDone) await sendReaction(chat.id, messageId, emoji);
  };
  messageChanges.make([messageId], react, send).catch((error: unknown) => tellRefusal(chat.id, messageId, error));
}

/** The answer also has the reactions of others. Those that were heard of since the request are newer. */
async function sendReaction(chatId: string, messageId: string, emoji: string): Promise<void> {
  const askedAt = moment();
  const answer = await addReaction(messageId, emoji);
  // Without an answer `current` is undefined and the store keeps what it shows.
  const [current] = answer ? withChangesSince(askedAt, [answer]) : [];
  if (current) useChatStore.getState().updateMessageReactions(chatId, messageId, current.reactions ?? []);
}

/** Puts an emoji in front of those used lately. */
function recordRecentReaction(emoji: string): void {
  // The emoji is removed from its old place first, so reusing one moves it to the front without a
  // duplicate. Beyond 16 the oldest drop out.
  const recent = [emoji, ...readRecentReactions().filter((other) => other !== emoji)];
  storeLocalValue(RECENT_REACTIONS_KEY, JSON.stringify(recent.slice(0, RECENT_REACTIONS_MAX)));
}

function readRecentReactions(): string[] {
  const stored = readLocalJson(RECENT_REACTIONS_KEY);
  // The stored value may have any shape, so a non-array counts as empty and entries that aren't
  // strings are skipped.
  return Array.isArray(stored) ? stored.filter((entry) => typeof entry === 'string') : [];
}

/**
 * Also records the tap if it is not a repeat. A repeat doesn't renew the time, so the pause runs
 * from the last tap that counted.
 */
function isRepeat(key: string): boolean {
  if (isRecent(toggleTimes.get(key) ?? 0, TOGGLE_PAUSE_MS)) return true;
  // Setting an existing key would keep its old place in the map. Deleting it first moves it to the
  // end, so the first key is the one tapped longest ago.
  toggleTimes.delete(key);
  toggleTimes.set(key, Date.now());
  const [oldest] = toggleTimes.keys();
  // Each call adds at most one key, so removing one is enough to stay at 500.
  if (oldest !== undefined && toggleTimes.size > TOGGLE_TIMES_MAX) toggleTimes.delete(oldest);
  return false;
}

const hasOwnReaction = ({ reactions }: Message, userId: number, emoji: string): boolean =>
  reactions?.some(({ reaction, userIds }) => reaction === emoji && userIds.includes(userId)) ?? false;

/**
 * Returns a new list and leaves the given one unchanged. Taking user 5 out of 🔥 with the ids 5 and
 * 7 gives the count 1 and the id 7.
 */
function withOwnReaction(
  reactions: readonly Reaction[] = [],
  userId: number,
  { emoji, isAdded }: { emoji: string; isAdded: boolean },
): Reaction[] {
  const known = reactions.find(({ reaction }) => reaction === emoji);
  if (!known) return isAdded ? [...reactions, { reaction: emoji, count: 1, userIds: [userId] }] : [...reactions];
  // Already in the wanted state, so the count must not move a second time.
  if (known.userIds.includes(userId) === isAdded) return [...reactions];
  const others = known.userIds.filter((id) => id !== userId);
  const changed = {
    ...known,
    count: Math.max(0, known.count + (isAdded ? 1 : -1)),
    userIds: isAdded ? [...others, userId] : others,
  };
  // The entry keeps its place in the row, and one whose count has fallen to 0 disappears.
  return reactions.map((entry) => (entry === known ? changed : entry)).filter(({ count }) => count > 0);
}

/**
 * A 404 means that the message no longer exists at the service, so it is removed from the chat
 * here as well.
 */
function tellRefusal(chatId: string, messageId: string, error: unknown): void {
  const isGone = errorStatus(error) === 404;
  if (isGone) useChatStore.getState().removeMessage(chatId, messageId);
  showInAppToast({
    // Several reactions to a message may be refused together.
    id: `reaction-error-${messageId}`,
    title: 'Не удалось поставить реакцию',
    body: isGone ? 'Сообщение уже удалено' : messageOf(error, 'Попробуйте ещё раз'),
    tone: 'error',
    chatId,
  });
}
