/*
 * Asks for consent, then clears the history of one chat through a mutation. The warning is put
 * together from the kind of chat and the number of scheduled messages, and the dialog closes
 * itself after success.
 */
import { useMutation } from '@tanstack/react-query';
import { useId } from 'react';
import { clearHistory } from '../chats/chat-removal';
import { useScheduledCount } from '../conversation/header/use-scheduled-count';
import { toastRefusal } from '../ui/layers/refusals';
import type { Chat } from '../core/records/chat';
import { isDirectChat } from '../core/records/chat-rights';
import { Btn } from '../ui/controls/Btn';
import { Modal } from '../ui/layers/Modal';
import styles from './ProfileDialogs.module.css';

/** Asks before the messages of a chat are deleted. The dialog stays open when the service refuses. */
export function ClearHistoryDialog({ chat, onClose }: { chat: Chat; onClose: () => void }) {
  // Ties the warning to the dialog as its description.
  const lossId = useId();
  const scheduledCount = useScheduledCount(chat.id);
  const { mutate: clear, isPending } = useMutation({
    mutationFn: () => clearHistory(chat.id),
    // Set on the hook, this also runs if the dialog was closed during the request. Closing does
    // not stop the clearing.
    onError: (error) => toastRefusal('Не удалось очистить историю', error),
  });
  const loss = `Все сообщения будут удалены ${lossOf(chat)}. Это действие нельзя отменить.`;
  return (
    <Modal isQuestion title="Очистить историю?" describedBy={lossId} className={styles.dialog} onClose={onClose}>
      <p id={lossId}>{scheduledCount > 0 ? `${loss} ${SCHEDULED_STAY}` : loss}</p>
      <Btn variant="danger" disabled={isPending} onClick={() => clear(undefined, { onSuccess: onClose })}>
        {isPending ? 'Удаление...' : 'Очистить'}
      </Btn>
      <Btn variant="secondary" onClick={onClose}>
        Отмена
      </Btn>
    </Modal>
  );
}

const SCHEDULED_STAY = 'Запланированные сообщения останутся и будут отправлены в своё время.';

/**
 * Tells whose copies are lost. `saved` is tested first and so wins over the kind of chat; a chat
 * with a bot is worded like a direct one, with two sides.
 */
function lossOf(chat: Chat): string {
  if (chat.saved) return 'на всех ваших устройствах';
  return isDirectChat(chat) || chat.kind === 'bot' ? 'у обоих участников' : 'у всех участников';
}
