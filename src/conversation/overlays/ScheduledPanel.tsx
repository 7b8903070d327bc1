import { keepDeletion } from '../../composer/sending/withdrawals';
import { errorStatus } from '../../core/api/api-errors';
import { deleteMessageAndMedia } from '../../core/api/message-deletion';
import type { Message } from '../../core/records/message';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { fetchScheduledMessages } from '../conversation-api';
import { SidePanel } from './SidePanel';
import { useSideMessages } from './use-side-messages';

interface ScheduledPanelProps {
  chatId: string;
  onClose: () => void;
}

/** The user's scheduled messages. The user can still delete them here. */
export function ScheduledPanel({ chatId, onClose }: ScheduledPanelProps) {
  const list = useSideMessages({
    chatId,
    name: 'scheduled',
    load: fetchScheduledMessages,
    question: 'Удалить запланированное сообщение? Оно не будет отправлено.',
    remove: takeBack,
    failure: 'Не удалось удалить сообщение',
  });
  return (
    <SidePanel
      chatId={chatId}
      title="Запланированные"
      icon="bell"
      list={list}
      emptyText="Нет запланированных сообщений"
      failure="Не удалось загрузить запланированные сообщения"
      timeOf={({ scheduledAt }) => scheduledAt}
      removal={{ title: 'Удалить', icon: 'trash' }}
      onClose={onClose}
    />
  );
}

async function takeBack(chatId: string, message: Message): Promise<void> {
  try {
    await keepDeletion(chatId, [message], 'all', () => deleteMessageAndMedia(chatId, message));
  } catch (error) {
    // The service sends a scheduled message under a new id. So a missing id means that the message was sent.
    if (errorStatus(error) !== 404) throw error;
    showInAppToast({ title: 'Запланированные', body: 'Сообщение уже отправлено', chatId });
  }
}
