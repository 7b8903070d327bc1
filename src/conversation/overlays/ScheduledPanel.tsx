/*
 * Lists the scheduled messages of a chat in a side panel, where they can be taken back.
 * useSideMessages receives the loader, the question to ask and the removal, and SidePanel draws
 * its list.
 */
import { keepDeletion, tellIfSent } from '../../composer/sending/withdrawals';
import { errorStatus } from '../../core/api/api-errors';
import { deleteMessageAndMedia } from '../../core/api/message-deletion';
import type { Message } from '../../core/records/message';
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

const takeBack = (chatId: string, message: Message): Promise<unknown> =>
  keepDeletion(chatId, [message], 'all', async () => {
    try {
      await deleteMessageAndMedia(chatId, message);
    } catch (error) {
      // With a 404 the service no longer has the message under this id, perhaps because it has
      // been sent. That does not count as a failed removal, and tellIfSent deals with it. Any
      // other error is passed on to keepDeletion.
      if (errorStatus(error) !== 404) throw error;
      await tellIfSent(chatId, message);
    }
  });
