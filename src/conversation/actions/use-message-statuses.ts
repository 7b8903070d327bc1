import { useQuery } from '@tanstack/react-query';
import { create } from 'zustand';
import { messageOf } from '../../core/api/api-errors';
import { ownKey } from '../../core/api/query-client';
import type { ChatMessageStatus } from '../../core/records/chat-topics';
import type { Message, MessageStatusEntry } from '../../core/records/message';
import { findMessage, useChatStore } from '../../core/stores/chat-store';
import { changeWhile } from '../../core/stores/recent-message-changes';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { loadMessageStatuses } from '../../group-settings/labels/labels-api';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { setMessageStatus } from '../conversation-api';

/** The marks that are being saved. The user may close the dialog and open it again meanwhile. */
const useSaving = create<{ marks: readonly string[] }>(() => ({ marks: [] }));

/** The statuses of a group, and the ones that the user has set on a message. */
export function useMessageStatuses(chatId: string, messageId: string) {
  const statuses = useQuery({
    queryKey: ownKey('message-statuses', chatId),
    queryFn: () => loadMessageStatuses(chatId),
    staleTime: 0,
  });
  const entries = useChatStore(() => findMessage(chatId, messageId)?.messageStatuses);
  const userId = Number(getSignedInUserId());
  const { marks } = useSaving();
  const markOf = (status: ChatMessageStatus) => `${messageId}:${status.id}`;

  const isSaving = (status: ChatMessageStatus): boolean => marks.includes(markOf(status));

  const isActive = (status: ChatMessageStatus): boolean =>
    entries?.some(({ id, userIds }) => String(id) === status.id && userIds.includes(userId)) ?? false;

  /** Sets or clears the user's mark. Returns true when the service has accepted the change. */
  const toggle = async (status: ChatMessageStatus): Promise<boolean> => {
    const active = !isActive(status);
    const mark = (message: Message | undefined, isSet: boolean) => ({
      messageStatuses: withOwnMark(message?.messageStatuses, status, { userId, isSet }),
    });
    const show = (isSet: boolean) =>
      useChatStore.getState().patchMessage(chatId, messageId, mark(findMessage(chatId, messageId), isSet));
    useSaving.setState(({ marks: others }) => ({ marks: [...others, markOf(status)] }));
    show(active);
    try {
      const send = () => setMessageStatus(messageId, status.id, active);
      await changeWhile(messageId, (message) => mark(message, active), send);
      return true;
    } catch (error) {
      show(!active);
      const body = messageOf(error, 'Не удалось поставить статус');
      showInAppToast({ title: 'Статус сообщения', body, tone: 'error', chatId });
      return false;
    } finally {
      useSaving.setState(({ marks: all }) => ({ marks: all.filter((mark) => mark !== markOf(status)) }));
    }
  };

  return { statuses, isSaving, isActive, toggle };
}

/** The marks on a message after the user has set or cleared one. A status without any marks is left out. */
export function withOwnMark(
  entries: readonly MessageStatusEntry[] = [],
  { id, title, color, createdAt }: ChatMessageStatus,
  { userId, isSet }: { userId: number; isSet: boolean },
): MessageStatusEntry[] {
  const known = entries.find((entry) => String(entry.id) === id);
  const entry = known ?? { id: Number(id), title, color, count: 0, userIds: [], createdAt: createdAt ?? null };
  if (entry.userIds.includes(userId) === isSet) return [...entries];
  const userIds = isSet ? [...entry.userIds, userId] : entry.userIds.filter((other) => other !== userId);
  const changed = { ...entry, userIds, count: Math.max(0, entry.count + (isSet ? 1 : -1)) };
  const all = known ? entries.map((other) => (other === known ? changed : other)) : [...entries, changed];
  return all.filter(({ count }) => count > 0);
}
