/*
 * Shows the emoji grid in a modal. A pick toggles that reaction on the message and then closes the
 * sheet, so one opening gives one reaction.
 */
import { EmojiGrid } from '../../stickers/picker/EmojiGrid';
import { Modal } from '../../ui/layers/Modal';
import { toggleReaction } from '../actions/message-reactions';
import styles from './EmojiSheet.module.css';

/** All emoji, as reactions to a message. */
export function EmojiSheet({ messageId, onClose }: { messageId: string; onClose: () => void }) {
  const handlePick = (emoji: string) => {
    toggleReaction(messageId, emoji);
    onClose();
  };
  return (
    <Modal label="Все реакции" className={styles.sheet} onClose={onClose}>
      <div className={styles.grid}>
        <EmojiGrid onPick={handlePick} />
      </div>
    </Modal>
  );
}
