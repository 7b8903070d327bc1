import { errorStatus, messageOf } from '../../core/api/api-errors';
import { addReaction } from '../../core/api/message-changes';
import { DEFAULT_QUICK_REACTIONS, reactionEmoji } from '../../core/reactions';
import type { Reaction } from '../../core/records/message';
import { useChatStore } from '../../core/stores/chat-store';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isNumericId } from '../../core/text/ids';
import { readLocalJson, storeLocalValue } from '../../platform/local-storage';
import { showInAppToast } from '../../ui/layers/in-app-toast';

export const RECENT_REACTIONS_KEY = 'chat-recent-reactions';

const RECENT_REACTIONS_MAX = 16;
const QUICK_REACTIONS_MAX = 7;
const TOGGLE_PAUSE_MS = 350;
const TOGGLE_TIMES_MAX = 500;

/** When a reaction was last set or taken back, so that a double click counts once. */
const toggleTimes = new Map<string, number>();
/** The last request for each message: the service hears of changes in the user's order. */
const lastRequests = new Map<string, Promise<void>>();

/** The short row of reactions: the user's own choice first, filled up with the usual ones. */
export function quickReactionList(chosen: readonly string[] | undefined): string[] {
  const own = (chosen ?? []).map(reactionEmoji).filter(Boolean);
  return [...new Set([...own, ...DEFAULT_QUICK_REACTIONS])].slice(0, QUICK_REACTIONS_MAX);
}

/** Adds the user's reaction, or takes it back; the screen shows it at once and the service's answer settles it. */
export function toggleReaction(messageId: string, emoji: string): void {
  const userId = Number(getSignedInUserId());
  if (!userId || !isNumericId(messageId) || isRepeat(`${messageId}:${emoji}`)) return;
  const store = useChatStore.getState();
  const chat = store.chats.find(({ messages }) => messages?.some(({ id }) => id === messageId));
  const message = chat?.messages?.find(({ id }) => id === messageId);
  if (!chat || !message) return;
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

  const before = message.reactions ?? [];
  store.updateMessageReactions(chat.id, messageId, withToggledReaction(before, userId, emoji));
  if (!hasReacted(before, userId, emoji)) recordRecentReaction(emoji);

  const request: Promise<void> = (lastRequests.get(messageId) ?? Promise.resolve())
    .then(() => addReaction(messageId, emoji))
    .then(
      (answer) => {
        if (answer && isLast()) {
          useChatStore.getState().updateMessageReactions(chat.id, messageId, answer.reactions ?? []);
        }
      },
      (error: unknown) => {
        if (isLast()) undo(chat.id, messageId, before, error);
      },
    )
    .finally(() => {
      if (isLast()) lastRequests.delete(messageId);
    });
  const isLast = () => lastRequests.get(messageId) === request;
  lastRequests.set(messageId, request);
}

/** Puts an emoji in front of those used lately. */
export function recordRecentReaction(emoji: string): void {
  const recent = [emoji, ...readRecentReactions().filter((other) => other !== emoji)];
  storeLocalValue(RECENT_REACTIONS_KEY, JSON.stringify(recent.slice(0, RECENT_REACTIONS_MAX)));
}

function readRecentReactions(): string[] {
  const stored = readLocalJson(RECENT_REACTIONS_KEY);
  return Array.isArray(stored) ? stored.filter((entry) => typeof entry === 'string') : [];
}

function isRepeat(key: string): boolean {
  const now = Date.now();
  if (now - (toggleTimes.get(key) ?? 0) < TOGGLE_PAUSE_MS) return true;
  toggleTimes.delete(key);
  toggleTimes.set(key, now);
  const [oldest] = toggleTimes.keys();
  if (oldest !== undefined && toggleTimes.size > TOGGLE_TIMES_MAX) toggleTimes.delete(oldest);
  return false;
}

const hasReacted = (reactions: readonly Reaction[], userId: number, emoji: string): boolean =>
  reactions.some(({ reaction, userIds }) => reaction === emoji && userIds.includes(userId));

function withToggledReaction(reactions: readonly Reaction[], userId: number, emoji: string): Reaction[] {
  const known = reactions.some(({ reaction }) => reaction === emoji);
  if (!known) return [...reactions, { reaction: emoji, count: 1, userIds: [userId] }];
  const isTakenBack = hasReacted(reactions, userId, emoji);
  return reactions
    .map((entry) => {
      if (entry.reaction !== emoji) return entry;
      const others = entry.userIds.filter((id) => id !== userId);
      return {
        ...entry,
        count: Math.max(0, entry.count + (isTakenBack ? -1 : 1)),
        userIds: isTakenBack ? others : [...others, userId],
      };
    })
    .filter(({ count }) => count > 0);
}

function undo(chatId: string, messageId: string, before: Reaction[], error: unknown): void {
  const isGone = errorStatus(error) === 404;
  const store = useChatStore.getState();
  if (isGone) store.removeMessage(chatId, messageId);
  else store.updateMessageReactions(chatId, messageId, before);
  showInAppToast({
    title: 'Не удалось поставить реакцию',
    body: isGone ? 'Сообщение уже удалено' : messageOf(error, 'Попробуйте ещё раз'),
    tone: 'error',
    chatId,
  });
}
