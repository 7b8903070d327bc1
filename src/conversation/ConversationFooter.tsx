import { memo } from 'react';
import type { Chat } from '../core/records/chat';
import { Composer, type ComposerProps } from '../composer/Composer';
import { isPublicPreviewOnly } from '../core/records/chat-rights';
import { TCIcon } from '../ui/look/TCIcon';
import { BlockedBar, BotStartBar, JoinBar } from './FooterBars';
import styles from './ConversationFooter.module.css';

export interface ConversationFooterProps extends ComposerProps {
  chat: Chat;
  selectMode: boolean;
  copySelected: () => void;
  /** Sends the first message to a bot, while its chat is empty. */
  startBot?: () => Promise<boolean>;
}

/** What stands below the messages: the composer, or what the chat asks for before anything can be written. */
export const ConversationFooter = memo(function ConversationFooter(props: ConversationFooterProps) {
  const { chat, selectMode } = props;
  return (
    <>
      {isBlocked(chat) && !selectMode && <BlockedBar chat={chat} />}
      <JoinBar chat={chat} isPreview={isPublicPreviewOnly(chat)} />
      <WritingPlace {...props} />
    </>
  );
});

const isBlocked = ({ blockedByThem, blockedByMe }: Chat): boolean => Boolean(blockedByThem || blockedByMe);

function WritingPlace({ selectMode, copySelected, startBot, ...composer }: ConversationFooterProps) {
  const { chat, channelCommentMode } = composer;
  if (isPublicPreviewOnly(chat) && !channelCommentMode) return null;
  if (selectMode) {
    return (
      <footer className={styles.selection}>
        <button type="button" onClick={copySelected}>
          <TCIcon name="doc" size={18} />
          Копировать
        </button>
      </footer>
    );
  }
  if (isBlocked(chat)) return null;
  if (startBot) return <BotStartBar chatId={chat.id} onStart={startBot} />;
  return <Composer {...composer} />;
}
