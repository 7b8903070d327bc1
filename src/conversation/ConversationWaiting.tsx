import type { Chat } from '../core/records/chat';
import { ConversationHeader } from './header/ConversationHeader';
import styles from './Conversation.module.css';

interface ConversationWaitingProps {
  chat: Chat | null;
  onBack: () => void;
}

/** Shows the name of the chat and the way back while the code of the conversation loads. */
export const ConversationWaiting = ({ chat, onBack }: ConversationWaitingProps) =>
  chat && (
    <div className={styles.conversation}>
      <ConversationHeader chat={chat} baseStatusLine={NOT_KNOWN_YET} onBack={onBack} />
    </div>
  );

/** An empty status line that keeps its height. */
const NOT_KNOWN_YET = { text: '\u00a0' };
