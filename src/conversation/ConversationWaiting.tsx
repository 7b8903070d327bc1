import type { Chat } from '../core/records/chat';
import { ConversationHeader } from './header/ConversationHeader';
import styles from './Conversation.module.css';

interface ConversationWaitingProps {
  chat: Chat | null;
  onBack: () => void;
}

/** Says whose chat it is, and leads back, while the code that shows its messages loads. */
export const ConversationWaiting = ({ chat, onBack }: ConversationWaitingProps) =>
  chat && (
    <div className={styles.conversation}>
      <ConversationHeader chat={chat} baseStatusLine={NOT_KNOWN_YET} onBack={onBack} />
    </div>
  );

/** Keeps its line. */
const NOT_KNOWN_YET = { text: '\u00a0' };
