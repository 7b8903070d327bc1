import { memo } from 'react';
import type { Chat } from '../core/records/chat';
import { Composer, type ComposerProps } from '../composer/Composer';
import { TCIcon } from '../ui/TCIcon';
import { isPublicPreviewOnly } from './conversation-flags';
import styles from './ConversationFooter.module.css';

export interface ConversationFooterProps extends ComposerProps {
  chat: Chat;
  selectMode: boolean;
  copySelected: () => void;
}

/** What stands below the messages: the composer, or what can be done with the selected messages. */
export const ConversationFooter = memo(function ConversationFooter(props: ConversationFooterProps) {
  const { selectMode, copySelected, ...composer } = props;
  if (isPublicPreviewOnly(composer.chat) && !composer.channelCommentMode) return null;
  if (!selectMode) return <Composer {...composer} />;
  return (
    <footer className={styles.selection}>
      <button type="button" onClick={copySelected}>
        <TCIcon name="doc" size={18} />
        Копировать
      </button>
    </footer>
  );
});
