import { useId, useState } from 'react';
import { clearHistory } from '../chats/chat-removal';
import { toastRefusal } from '../ui/layers/refusals';
import type { Chat } from '../core/records/chat';
import { isDirectChat } from '../core/records/chat-rights';
import { Btn } from '../ui/controls/Btn';
import { Modal } from '../ui/layers/Modal';
import styles from './ProfileDialogs.module.css';

/** Asks before the messages of a chat are deleted. The dialog stays open when the service refuses. */
export function ClearHistoryDialog({ chat, onClose }: { chat: Chat; onClose: () => void }) {
  const [isBusy, setIsBusy] = useState(false);
  const lossId = useId();
  const clear = async () => {
    setIsBusy(true);
    try {
      await clearHistory(chat.id);
      onClose();
    } catch (error) {
      toastRefusal('Не удалось очистить историю', error);
    }
    setIsBusy(false);
  };
  return (
    <Modal isQuestion title="Очистить историю?" describedBy={lossId} className={styles.dialog} onClose={onClose}>
      <p id={lossId}>Все сообщения будут удалены {lossOf(chat)}. Это действие нельзя отменить.</p>
      <Btn variant="danger" disabled={isBusy} onClick={() => void clear()}>
        {isBusy ? 'Удаление...' : 'Очистить'}
      </Btn>
      <Btn variant="secondary" onClick={onClose}>
        Отмена
      </Btn>
    </Modal>
  );
}

function lossOf(chat: Chat): string {
  if (chat.saved) return 'на всех ваших устройствах';
  return isDirectChat(chat) || chat.kind === 'bot' ? 'у обоих участников' : 'у всех участников';
}
