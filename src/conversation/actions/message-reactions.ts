import { errorStatus, messageOf } from '../../core/api/api-errors';
import { addReaction } from '../../core/api/message-changes';
import { isRecent } from '../../core/is-recent';
import { DEFAULT_QUICK_REACTIONS, reactionEmoji } from '../../core/reactions';
import type { Message, Reaction } from '../../core/records/message';
import { findMessage, useChatStore } from '../../core/stores/chat-store';
import { changeWhile } from '../../core/stores/recent-message-changes';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isNumericId } from '../../core/text/ids';
import { readLocalJson, storeLocalValue } from '../../platform/local-storage';
import { showInAppToast } from '../../ui/layers/in-app-toast';

const RECENT_REACTIONS_KEY = 'chat-recent-reactions';

const RECENT_REACTIONS_MAX = 16;
const QUICK_REACTIONS_MAX = 7;
const TOGGLE_PAUSE_MS = 350;
const TOGGLE_TIMES_MAX = 500;

/** When each reaction was last set or taken back. A second click right after the first changes nothing. */
const toggleTimes = new Map<string, number>();
/** Changes that the service has not confirmed yet, by message. */
const running = new Map<string, RunningChanges>();

interface RunningChanges {
  /** Only its answer has all changes. */
  lastRequest?: Promise<void>;
  /** The user's reactions as the service last confirmed them. */
  confirmed: readonly string[];
}

/** The short row of reactions: the user's own choice first, filled up with the usual ones. */
export function quickReactionList(chosen: readonly string[] | undefined): string[] {
  const own = (chosen ?? []).map(reactionEmoji).filter(Boolean);
  return [...new Set([...own, ...DEFAULT_QUICK_REACTIONS])].slice(0, QUICK_REACTIONS_MAX);
}

/**
 * Adds the user's reaction or takes it back. The screen changes at once; the answer of the service then settles the
 * state.
 */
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
  const isAdded = !ownReactions(before, userId).includes(emoji);
  const react = (reactions: readonly Reaction[] = []) => withOwnReaction(reactions, userId, { emoji, isAdded });
  store.updateMessageReactions(chat.id, messageId, react(before));
  if (isAdded) recordRecentReaction(emoji);

  const changes: RunningChanges = running.get(messageId) ?? { confirmed: ownReactions(before, userId) };
  running.set(messageId, changes);
  const change = ({ reactions }: Message) => ({ reactions: react(reactions) });
  const request: Promise<void> = changeWhile(messageId, change, () => addReaction(messageId, emoji))
    .then(
      (answer) => {
        if (!answer) return;
        const { reactions = [] } = answer;
        changes.confirmed = ownReactions(reactions, userId);
        if (isLast()) useChatStore.getState().updateMessageReactions(chat.id, messageId, reactions);
      },
      (error: unknown) => {
        if (isLast()) undo(chat.id, messageId, { userId, confirmed: changes.confirmed }, error);
      },
    )
    .finally(() => {
      if (isLast()) running.delete(messageId);
    });
  const isLast = () => changes.lastRequest === request;
  changes.lastRequest = request;
}

/** Puts an emoji in front of those used lately. */
function recordRecentReaction(emoji: string): void {
  const recent = [emoji, ...readRecentReactions().filter((other) => other !== emoji)];
  storeLocalValue(RECENT_REACTIONS_KEY, JSON.stringify(recent.slice(0, RECENT_REACTIONS_MAX)));
}

function readRecentReactions(): string[] {
  const stored = readLocalJson(RECENT_REACTIONS_KEY);
  return Array.isArray(stored) ? stored.filter((entry) => typeof entry === 'string') : [];
}

function isRepeat(key: string): boolean {
  if (isRecent(toggleTimes.get(key) ?? 0, TOGGLE_PAUSE_MS)) return true;
  toggleTimes.delete(key);
  toggleTimes.set(key, Date.now());
  const [oldest] = toggleTimes.keys();
  if (oldest !== undefined && toggleTimes.size > TOGGLE_TIMES_MAX) toggleTimes.delete(oldest);
  return false;
}

const ownReactions = (reactions: readonly Reaction[], userId: number): string[] =>
  reactions.filter(({ userIds }) => userIds.includes(userId)).map(({ reaction }) => reaction);

function withOwnReaction(
  reactions: readonly Reaction[],
  userId: number,
  { emoji, isAdded }: { emoji: string; isAdded: boolean },
): Reaction[] {
  const known = reactions.find(({ reaction }) => reaction === emoji);
  if (!known) return isAdded ? [...reactions, { reaction: emoji, count: 1, userIds: [userId] }] : [...reactions];
  if (known.userIds.includes(userId) === isAdded) return [...reactions];
  const others = known.userIds.filter((id) => id !== userId);
  const changed = {
    ...known,
    count: Math.max(0, known.count + (isAdded ? 1 : -1)),
    userIds: isAdded ? [...others, userId] : others,
  };
  return reactions.map((entry) => (entry === known ? changed : entry)).filter(({ count }) => count > 0);
}

/** Returns the user's own reactions to those that the service knows. Reactions of others stay. */
function withConfirmed(reactions: readonly Reaction[], { userId, confirmed }: Confirmed): Reaction[] {
  const emojis = new Set([...confirmed, ...ownReactions(reactions, userId)]);
  return [...emojis].reduce<Reaction[]>(
    (all, emoji) => withOwnReaction(all, userId, { emoji, isAdded: confirmed.includes(emoji) }),
    [...reactions],
  );
}

interface Confirmed extends Pick<RunningChanges, 'confirmed'> {
  userId: number;
}

function undo(chatId: string, messageId: string, confirmed: Confirmed, error: unknown): void {
  const isGone = errorStatus(error) === 404;
  const store = useChatStore.getState();
  const present = findMessage(chatId, messageId)?.reactions ?? [];
  if (isGone) store.removeMessage(chatId, messageId);
  else store.updateMessageReactions(chatId, messageId, withConfirmed(present, confirmed));
  showInAppToast({
    title: 'Не удалось поставить реакцию',
    body: isGone ? 'Сообщение уже удалено' : messageOf(error, 'Попробуйте ещё раз'),
    tone: 'error',
    chatId,
  });
}
