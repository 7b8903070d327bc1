/*
 * Lists the messages marked as important in a side panel. useSideMessages is told how to load them
 * and how to take a mark off, and SidePanel draws the resulting list. A pick closes the panel and
 * asks for the message in the chat through an app event.
 */
import { emitAppEvent } from '../../core/events';
import type { Message } from '../../core/records/message';
import { useChatStore } from '../../core/stores/chat-store';
import { fetchImportantMessages, markMessageImportant } from '../conversation-api';
import { SidePanel } from './SidePanel';
import { useSideMessages } from './use-side-messages';

interface ImportantMessagesPanelProps {
  chatId: string;
  onClose: () => void;
}

/** The messages of the chat that the user has marked as important. */
export function ImportantMessagesPanel({ chatId, onClose }: ImportantMessagesPanelProps) {
  const list = useSideMessages({
    chatId,
    name: 'important',
    // The latest mark comes last, which is the end that opensAtEnd brings into view.
    load: async () => (await fetchImportantMessages(chatId)).sort((a, b) => markTime(a) - markTime(b)),
    question: 'Убрать сообщение из важных? Оно останется в переписке.',
    remove: takeMarkOff,
    failure: 'Не удалось снять отметку',
  });
  const showInChat = ({ id }: Message) => {
    onClose();
    emitAppEvent('chat-show-message', { chatId, messageId: id });
  };
  return (
    <SidePanel
      chatId={chatId}
      title="Важные сообщения"
      icon="star"
      list={list}
      emptyText="Нет важных сообщений"
      failure="Не удалось загрузить важные сообщения"
      timeOf={({ importantAt }) => importantAt}
      removal={{ title: 'Убрать из важных', icon: 'close' }}
      opensAtEnd
      onPick={showInChat}
      onClose={onClose}
    />
  );
}

/**
 * Without a mark time the time of the message counts. A missing or unreadable date gives NaN,
 * which becomes 0: such messages come first, and the sort never has to compare NaN.
 */
const markTime = ({ importantAt, rawTime }: Message): number => Date.parse(importantAt || rawTime || '') || 0;

async function takeMarkOff(chatId: string, { id }: Message): Promise<void> {
  // The store changes only after the request has succeeded. If it throws, the message keeps its
  // mark.
  await markMessageImportant(chatId, id, { important: false, scope: 'me' });
  useChatStore.getState().patchMessage(chatId, id, { important: false, importantAt: null });
}
