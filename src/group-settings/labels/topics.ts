/** Rules for the topics and message statuses of a group, and the immediate effects of deleting them. */

import type { TopicList } from '../../core/records/chat-topics';
import type { Message } from '../../core/records/message';
import { messageChanges, messagesOf } from '../../core/stores/chat-store';
import { patched } from '../../core/stores/record-changes';
import { removeWhile } from '../../core/stores/remove-while';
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
export const deleteTopic = (chatId: string, topicId: string): Promise<void> =>
  removeWhile(
    chatId,
    messagesOf(chatId).filter((message) => String(message.topicId) === topicId),
    () => removeTopic(chatId, topicId),
  );

/** Deletes a status. It disappears from all loaded messages at once, and returns when the service refuses. */
export async function deleteMessageStatus(chatId: string, statusId: string): Promise<void> {
  const isIt = ({ id }: { id: unknown }) => String(id) === statusId;
  const marked = messagesOf(chatId).filter(({ messageStatuses }) => messageStatuses?.some(isIt));
  const unmark = patched(({ messageStatuses }: Message) => ({
    messageStatuses: messageStatuses?.filter((status) => !isIt(status)),
  }));
  const ids = marked.map(({ id }) => id);
  await messageChanges.make(ids, unmark, () => removeMessageStatus(chatId, statusId));
}
