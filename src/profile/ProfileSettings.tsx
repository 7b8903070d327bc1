/*
 * Offers the actions for a chat as a whole: muting, deleting, clearing and blocking. The kind of
 * chat, its id and the user's rights decide which of them appear. People and bots share the
 * `block` routine, which asks, marks the profile as busy, runs the change it was given and reports
 * the new state upwards. The busy state lives in the parent and comes back as `work`, which also
 * disables the block buttons during other work such as a call.
 */
import { useState } from 'react';
import { setChatMuted } from '../chats/chat-actions';
import { confirmAndDeleteChat } from '../chats/chat-removal';
import { toastRefusal } from '../ui/layers/refusals';
import { blockBotChat } from '../core/api/chat-actions-api';
import { setUserBlocked } from '../core/api/people-api';
import type { Chat } from '../core/records/chat';
import { isDirectChat, isPublicPreviewOnly, mayManage } from '../core/records/chat-rights';
import { patchChat } from '../core/stores/chat-store';
import { isNumericId } from '../core/text/ids';
import { cn } from '../ui/cn';
import { ToggleLine } from '../ui/controls/Toggle';
import { confirmAction } from '../ui/layers/confirm-action';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { type IconName, TCIcon } from '../ui/look/TCIcon';
import { ClearHistoryDialog } from './ClearHistoryDialog';
import type { ProfileWork } from './Profile';
import { saveUserProfileCache } from './profile-cache';
import styles from './Profile.module.css';

interface ProfileSettingsProps {
  chat: Chat;
  isSelf: boolean;
  work: ProfileWork;
  onWork: (work: ProfileWork) => void;
  onBlocked: (blockedByMe: boolean) => void;
  onClose: () => void;
  onChatRemoved?: (chatId: string) => void;
}

/** The actions for the whole chat. */
export function ProfileSettings({ chat, isSelf, work, onWork, onBlocked, ...props }: ProfileSettingsProps) {
  const { onClose, onChatRemoved } = props;
  const [isClearing, setIsClearing] = useState(false);
  const { id, kind, muted, blockedByMe, peerId } = chat;
  const isPersonal = isDirectChat(chat);
  // Muting, deleting and clearing need a real chat, so a placeholder id or a mere public preview
  // rules them out.
  const isChat = isNumericId(id) && !isPublicPreviewOnly(chat);
  // Does not ask for `isChat`: blocking a person needs only the peer id, so it also works before
  // any chat exists.
  const canBlockUser = isPersonal && !isSelf && !chat.saved && Boolean(peerId);
  const canBlockBot = kind === 'bot' && isChat;
  if (!isChat && !canBlockUser) return null;

  // `blockedByMe` keeps the value from the render in which the button was pressed. Question,
  // change, report and error text therefore all start from the same old state.
  const block = async (question: string, change: (chat: Chat) => Promise<void>) => {
    // Only blocking asks first; unblocking goes ahead at once. The question comes before `onWork`,
    // so a refusal leaves no busy state behind.
    if (!blockedByMe && !(await confirmAction(question))) return;
    onWork('block');
    try {
      // Awaited before the report, so a change that fails leaves the shown state as it was.
      await change(chat);
      onBlocked(!blockedByMe);
      if (kind === 'bot') onClose();
    } catch (error) {
      toastRefusal(blockedByMe ? 'Не удалось разблокировать' : 'Не удалось заблокировать', error);
    }
    // Reached after success and failure alike, because the `catch` above ends the error. Without
    // it the block buttons would stay disabled.
    onWork(null);
  };

  // Reports the removed chat before closing, so the owner hears of it while the profile is still
  // open.
  const remove = () =>
    void confirmAndDeleteChat(chat, (chatId) => {
      onChatRemoved?.(chatId);
      onClose();
    });

  return (
    <section className={styles.part}>
      {isChat && (
        <ToggleLine label="Уведомления" on={!muted} onChange={(on) => setChatMuted(id, !on)} className={styles.row}>
          <TCIcon name="bell" />
          <span className={styles.text}>
            <b>Уведомления</b>
          </span>
        </ToggleLine>
      )}
      {isChat && isPersonal && <Action danger icon="trash" label="Удалить чат" onClick={remove} />}
      {isChat && mayClear(chat) && (
        <Action leads icon="history" label="Очистить историю" onClick={() => setIsClearing(true)} />
      )}
      {canBlockUser && (
        <Action
          danger
          icon="block"
          label={blockedByMe ? 'Разблокировать' : 'Заблокировать'}
          disabled={work !== null}
          onClick={() => void block(USER_QUESTION, toggleUserBlock)}
        />
      )}
      {canBlockBot && (
        <Action
          danger
          icon="block"
          label={blockedByMe ? 'Разблокировать бота' : 'Заблокировать бота'}
          disabled={work !== null}
          onClick={() => void block(BOT_QUESTION, toggleBotBlock)}
        />
      )}
      {isClearing && <ClearHistoryDialog chat={chat} onClose={() => setIsClearing(false)} />}
    </section>
  );
}

/** Clearing a group or channel deletes the messages for everybody, so only its managers may do that. */
function mayClear(chat: Chat): boolean {
  // Stricter than for groups: in a channel only the role `owner` passes, so an `admin` gets no
  // button.
  if (chat.kind === 'channel') return chat.myRole === 'owner';
  // Chats that are neither channel nor group always pass; a group passes only if the user may
  // manage it.
  return chat.kind !== 'group' || mayManage(chat);
}

const USER_QUESTION = 'Заблокировать пользователя? Он не сможет отправлять вам сообщения.';
const BOT_QUESTION = 'Заблокировать бота? Переписка сохранится, новые сообщения будут недоступны.';

/**
 * A missing `blockedByMe` counts as not blocked, so the first press blocks. The cache is written
 * only after the service call has succeeded, and it is keyed by person, which also serves people
 * without a chat.
 */
async function toggleUserBlock({ peerId = '', blockedByMe }: Chat): Promise<void> {
  await setUserBlocked(peerId, !blockedByMe);
  saveUserProfileCache(peerId, { blockedByMe: !blockedByMe });
}

/**
 * A bot's state goes into the chat store instead, under the chat id, and again only after the
 * service call has succeeded.
 */
async function toggleBotBlock({ id, name, blockedByMe }: Chat): Promise<void> {
  await blockBotChat(id, !blockedByMe);
  patchChat(id, { blockedByMe: !blockedByMe });
  // Reads the state from before the change: an old value of `true` means that the bot has just
  // been unblocked.
  const body = blockedByMe ? 'Бот разблокирован' : 'Бот заблокирован';
  showInAppToast({ title: name || 'Бот', body, tone: 'success' });
}

interface ActionProps {
  icon: IconName;
  label: string;
  danger?: boolean;
  /** Whether the press first opens another dialog. */
  leads?: boolean;
  disabled?: boolean;
  onClick: () => void;
}

const Action = ({ icon, label, danger, leads, disabled, onClick }: ActionProps) => (
  <button type="button" disabled={disabled} className={cn(styles.row, danger && styles.danger)} onClick={onClick}>
    <TCIcon name={icon} />
    <span className={styles.text}>
      <b>{label}</b>
    </span>
    {leads && <TCIcon name="chev-r" size={17} />}
  </button>
);
