import type { Chat } from '../core/records/chat';
import { WaitingRows } from '../ui/layers/WaitingList';
import { ConversationHeader } from './header/ConversationHeader';
import styles from './Conversation.module.css';

interface ConversationWaitingProps {
  chat: Chat | null;
  onBack: () => void;
}

/** Shows the name of the chat, the way back and placeholder rows while the code of the conversation loads. */
export const ConversationWaiting = ({ chat, onBack }: ConversationWaitingProps) =>
  chat && (
    <div className={styles.conversation}>
      <ConversationHeader chat={chat} baseStatusLine={NOT_KNOWN_YET} onBack={onBack} />
      <WaitingRows />
    </div>
  );

/** An empty status line that keeps its height. */
const NOT_KNOWN_YET = { text: '\u00a0' };
