/*
 * Draws the notices for a chat in which the user has to do something before writing, or cannot
 * write at all. Each bar wraps its text and button in a `FootNotice`, and the parent chooses the
 * bar; only `JoinBar` also checks for itself whether it should appear. Failed actions are reported
 * in a toast or, for joining, inside the bar, and the button can then be pressed again.
 */
import { useState } from 'react';
import { useDraftsStore } from '../composer/drafts-store';
import { FootNotice } from '../composer/FootNotice';
import { blockBotChat } from '../core/api/chat-actions-api';
import { setUserBlocked } from '../core/api/people-api';
import type { Chat } from '../core/records/chat';
import { patchChat } from '../core/stores/chat-store';
import { entryOf } from '../core/text/values';
import { Btn } from '../ui/controls/Btn';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { usePublicChatJoin } from './use-public-chat-join';
import styles from './ConversationFooter.module.css';

/**
 * Each pair holds the label at rest and then the label while the request runs.
 */
const JOIN_LABELS = {
  bot: ['Запустить', 'Запускаем...'],
  channel: ['Подписаться', 'Подписываем...'],
  group: ['Вступить в группу', 'Вступаем...'],
} as const;

/** Invites a visitor of a public chat to join. */
export function JoinBar({ chat, isPreview }: { chat: Chat; isPreview: boolean }) {
  const { joining, error, join } = usePublicChatJoin(chat);
  if (!isPreview) return null;
  // Only bots and channels have words of their own; a chat of another kind is invited as a group.
  const [label, busyLabel] = JOIN_LABELS[chat.kind === 'bot' || chat.kind === 'channel' ? chat.kind : 'group'];
  return (
    <FootNotice className={styles.bar}>
      {error && <p role="alert">{error}</p>}
      <Btn size="sm" disabled={joining} onClick={() => void join()}>
        {joining ? busyLabel : label}
      </Btn>
    </FootNotice>
  );
}

/** Says why the user cannot write here, and lets the user lift a block of their own. */
export function BlockedBar({ chat }: { chat: Chat }) {
  // The block by the other side is looked at first, so when both have blocked each other this
  // notice is shown, without a button.
  if (chat.blockedByThem) {
    return (
      <FootNotice className={styles.bar}>
        <p>Этот пользователь вас заблокировал</p>
      </FootNotice>
    );
  }
  return (
    <FootNotice className={styles.bar}>
      <p>{chat.kind === 'bot' ? 'Бот заблокирован.' : 'Вы заблокировали этого пользователя.'}</p>
      <Btn size="sm" variant="soft" onClick={() => void unblock(chat)}>
        Разблокировать
      </Btn>
    </FootNotice>
  );
}

/**
 * A bot is unblocked by the id of the chat, a person by the id of the peer. Errors end here in a
 * toast, which is why the button can drop the promise.
 */
async function unblock(chat: Chat): Promise<void> {
  const { id, kind, peerId, name } = chat;
  try {
    if (kind === 'bot') await unblockBot(id);
    else if (peerId) await setUserBlocked(peerId, false);
  } catch {
    const body = 'Не удалось разблокировать. Попробуйте ещё раз.';
    showInAppToast({ id: 'unblock-error', title: name, body, tone: 'error', chatId: id });
  }
}

/**
 * The local chat is changed only after the request has succeeded. If it throws, the patch is
 * skipped and `unblock` shows the toast.
 */
async function unblockBot(chatId: string): Promise<void> {
  await blockBotChat(chatId, false);
  patchChat(chatId, { blockedByMe: false });
}

/** Nobody can comment on a deleted post. The user can still read and copy what they have begun to write. */
export function DeletedPostBar({ placeId }: { placeId: string }) {
  // The draft is only read here, so it stays in the store under its place.
  const begun = useDraftsStore(({ drafts }) => entryOf(drafts, placeId));
  return (
    <FootNotice className={styles.bar}>
      <p>Публикация удалена</p>
      {begun && <blockquote>{begun}</blockquote>}
    </FootNotice>
  );
}

/** Offers to start a bot. */
export function BotStartBar({ chatId, onStart }: { chatId: string; onStart: () => Promise<boolean> }) {
  const [isStarting, setStarting] = useState(false);
  const start = async () => {
    setStarting(true);
    // A rejected start counts as one that returned false, so both lead to the same toast and the
    // button is freed in either case.
    const isStarted = await onStart().catch(() => false);
    setStarting(false);
    if (isStarted) return;
    showInAppToast({
      id: 'bot-start-error',
      body: 'Не удалось запустить бота. Попробуйте ещё раз.',
      tone: 'error',
      chatId,
    });
  };
  return (
    <FootNotice className={styles.bar}>
      <Btn size="sm" disabled={isStarting} onClick={() => void start()}>
        {isStarting ? 'Запускаем…' : 'Запустить'}
      </Btn>
    </FootNotice>
  );
}
