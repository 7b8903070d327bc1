/*
 * Chooses what the second line of a chat's row says. Activity of others comes first and takes the
 * whole line. Next comes an unsent draft, unless the user's last message failed, and then the last
 * message with its delivery mark and news label. Text and state come from `preview.ts`, while
 * drafts, attachments and typing are read from their own stores.
 */
import { usePendingAttachments } from '../../composer/attaching/trays';
import { useDraftsStore } from '../../composer/drafts-store';
import type { Chat } from '../../core/records/chat';
import { useRealtimeStore } from '../../core/stores/realtime-store';
import { attachmentPreviewLabel } from '../../core/text/kind-labels';
import { entryOf } from '../../core/text/values';
import { emojifyText } from '../../message/text/emoji';
import { cn } from '../../ui/cn';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './ChatListRow.module.css';
import { ChatPreviewStatus } from './ChatPreviewStatus';
import { chatPreviewText, formatNewCount, isUnread, lastMessageState } from './preview';
import type { RowDisplay } from './use-row-display';

const EMOJI_SIZE = 15;

interface ChatRowPreviewProps {
  chat: Chat;
  display: RowDisplay;
}

/** The second line of a row: who is typing, what the user has not sent yet, or the last message. */
export function ChatRowPreview({ chat, display }: ChatRowPreviewProps) {
  const activity = useRealtimeStore(({ typingActions }) => typingActions.get(chat.id));
  const text = useDraftsStore(({ drafts }) => entryOf(drafts, chat.id));
  const files = usePendingAttachments(chat.id);
  // Typed text wins over attachments. Without text, the label is made from the kind of the first
  // file and the number of files.
  const draft = text || attachmentPreviewLabel(files[0]?.kind, files.length);
  // Returns only after all hooks have run, because React needs the same hooks at every render. The
  // kind label is left out here too.
  if (activity) return <span className={cn(styles.preview, styles.typing)}>{describeActivity(activity)}</span>;
  // A message that was not sent would stand nowhere in the list. The draft waits beside it in the chat.
  const showsDraft = draft && lastMessageState(chat, display.userId, display.readReceipts) !== 'failed';
  return (
    <span className={styles.preview}>
      <KindLabel kind={chat.kind} />
      {showsDraft ? (
        <>
          <b className={styles.draft}>Черновик:</b>
          <span className={styles.message}>{emojifyText(draft, EMOJI_SIZE)}</span>
        </>
      ) : (
        <LastMessage chat={chat} display={display} />
      )}
    </span>
  );
}

/**
 * An empty text also hides the delivery mark, since there is no message to which it could belong.
 * The line then says that there is a new message, or invites the user to write first.
 */
function LastMessage({ chat, display }: ChatRowPreviewProps) {
  const { userId, readReceipts, showsCounts } = display;
  const isNew = isUnread(chat);
  const text = chatPreviewText(chat, userId);
  return (
    <>
      {text && <ChatPreviewStatus chat={chat} userId={userId} readReceipts={readReceipts} />}
      {isNew && <b className={styles.news}>{`${describeNews(chat, showsCounts)}:`}</b>}
      <span className={styles.message}>
        {emojifyText(text || (isNew ? 'Новое сообщение' : 'Начните чат первым'), EMOJI_SIZE)}
      </span>
    </>
  );
}

function KindLabel({ kind }: Pick<Chat, 'kind'>) {
  if (kind === 'channel') return <b className={styles.channel}>Канал</b>;
  if (kind === 'bot') return <b className={styles.bot}>Бот</b>;
  return kind === 'secret' ? <TCIcon name="lock" size={11} /> : null;
}

/**
 * Everything except the two kinds of recording is shown as typing, also values not known here.
 */
function describeActivity(activity: string): string {
  if (activity === 'recording_voice') return 'записывает голосовое…';
  return activity === 'recording_round' ? 'записывает видео…' : 'печатает…';
}

/**
 * Called only for an unread chat, so without a manual mark `unread` is above 0. The manual mark
 * wins even when there is a count. With 3 unread messages the result is «3 новых» if counts are
 * shown, otherwise «Новое».
 */
function describeNews({ manualUnread, unread }: Chat, showsCounts: boolean): string {
  if (manualUnread) return 'Непрочитано';
  return showsCounts ? formatNewCount(unread) : 'Новое';
}
