/** Rules for the topics and message statuses of a group, and the immediate effects of deleting them. */

import type { TopicList } from '../../core/records/chat-topics';
import { findChat, findMessage, messagesOf, patchChat, useChatStore } from '../../core/stores/chat-store';
import { noteKept, removeWhile } from '../../core/stores/recent-message-changes';
import { removeMessageStatus, removeTopic, type TopicTarget } from './labels-api';

/** The colours of topics and statuses. */
export const TOPIC_STATUS_COLORS = [
  '#0075FF',
  '#00A500',
  '#FF7700',
  '#FF2525',
  '#803BD5',
  '#0096A6',
  '#2F80ED',
  '#7A5CFF',
] as const;

export const isTopicOn = ({ topics, allHidden }: TopicList, target: TopicTarget): boolean =>
  target === 'all' ? !allHidden : topics.some(({ id, hidden }) => id === target && !hidden);

/** At least one entry has to stay visible, otherwise the chat would be empty. */
export function isLastTopicOn(list: TopicList, target: TopicTarget): boolean {
  const countOn = (list.allHidden ? 0 : 1) + list.topics.filter(({ hidden }) => !hidden).length;
  return isTopicOn(list, target) && countOn === 1;
}

export const withTopicSwitched = ({ topics, allHidden }: TopicList, target: TopicTarget, isOn: boolean): TopicList =>
  target === 'all'
    ? { topics, allHidden: !isOn }
    : { topics: topics.map((topic) => (topic.id === target ? { ...topic, hidden: !isOn } : topic)), allHidden };

/** Deletes a topic. Its messages disappear at once, and return when the service refuses. */
export async function deleteTopic(chatId: string, topicId: string): Promise<void> {
  const { removeMessages, mergeMessages } = useChatStore.getState();
  const pinnedMessages = findChat(chatId)?.pinnedMessages;
  const removed = messagesOf(chatId).filter((message) => String(message.topicId) === topicId);
  removeMessages(
    chatId,
    removed.map(({ id }) => id),
  );
  try {
    const deletion = removeTopic(chatId, topicId);
    await removeWhile(removed, () => deletion);
    await deletion;
  } catch (error) {
    removed.forEach(noteKept);
    mergeMessages(chatId, removed);
    patchChat(chatId, { pinnedMessages });
    throw error;
  }
}

/** Deletes a status. It disappears from all loaded messages at once, and returns when the service refuses. */
export async function deleteMessageStatus(chatId: string, statusId: string): Promise<void> {
  const isOther = ({ id }: { id: unknown }) => String(id) !== statusId;
  const marked = messagesOf(chatId).filter(({ messageStatuses = [] }) => !messageStatuses.every(isOther));
  /** Other statuses may change while the service is deleting this one. */
  const show = (isDeleted: boolean) => {
    for (const { id, messageStatuses = [] } of marked) {
      const others = findMessage(chatId, id)?.messageStatuses?.filter(isOther) ?? [];
      const own = isDeleted ? [] : messageStatuses.filter((status) => !isOther(status));
      useChatStore.getState().patchMessage(chatId, id, { messageStatuses: [...others, ...own] });
    }
  };
  show(true);
  try {
    await removeMessageStatus(chatId, statusId);
  } catch (error) {
    show(false);
    throw error;
  }
}
