/** Requests about the topics of a group and the statuses for its messages. */

import { loadTopics } from '../../chats/topics-api';
import { orQuoteService, orRefuse } from '../../ui/layers/refusals';
import { chatPath } from '../../core/api/paths';
import { createOnce, type Creation } from '../../core/api/create-once';
import { socketApiRequest } from '../../core/api/socket-request';
import type { Chat } from '../../core/records/chat';
import {
  type ChatMessageStatus,
  type ChatTopic,
  readChatMessageStatuses,
  readChatTopics,
  readTopicList,
  type TopicList,
} from '../../core/records/chat-topics';
import { asRecord } from '../../core/text/values';

/** A topic's id, or the entry "Все". */
export type TopicTarget = string | 'all';

export const loadMessageStatuses = async (chatId: string): Promise<ChatMessageStatus[]> =>
  readChatMessageStatuses(asRecord(await socketApiRequest({ path: chatPath(chatId, 'statuses') })).statuses);

interface TopicsAndStatuses {
  /** Missing when the request has failed. */
  topics?: TopicList;
  statuses?: ChatMessageStatus[];
}

export async function loadTopicsAndStatuses({ id, kind }: Pick<Chat, 'id' | 'kind'>): Promise<TopicsAndStatuses> {
  if (kind !== 'group') return { topics: { topics: [], allHidden: false }, statuses: [] };
  const [topics, statuses] = await Promise.allSettled([loadTopics(id), loadMessageStatuses(id)]);
  return {
    topics: topics.status === 'fulfilled' ? topics.value : undefined,
    statuses: statuses.status === 'fulfilled' ? statuses.value : undefined,
  };
}

/**
 * Resolves with the current list, and with the topics in the service's own form, which other parts of the app expect.
 */
export async function setTopicVisibility(chatId: string, target: TopicTarget, isOn: boolean) {
  const path = chatPath(chatId, 'topics', target, 'visibility');
  const switching = socketApiRequest({ method: 'PATCH', path, body: { hidden: !isOn } });
  const reply = asRecord(await orQuoteService('Не удалось изменить видимость темы', switching));
  return { list: readTopicList(reply), records: Array.isArray(reply.topics) ? reply.topics : [] };
}

export interface NewLabel {
  title: string;
  color: string;
}

/**
 * Creates a topic. `known` are the topics on screen: a new one with the same title shows that an earlier attempt has
 * succeeded.
 */
export const createTopic = (chatId: string, label: NewLabel, known: readonly ChatTopic[]) =>
  create('Не удалось создать тему', {
    wish: ['topic', chatId, label],
    known,
    find: async (before) => findNew((await loadTopics(chatId)).topics, label, before),
    create: async () => {
      const reply = await postLabel(chatPath(chatId, 'topics'), label);
      return readChatTopics([withLabel(reply.topic ?? reply, label)])[0];
    },
  });

export const createMessageStatus = (chatId: string, label: NewLabel, known: readonly ChatMessageStatus[]) =>
  create('Не удалось создать статус', {
    wish: ['status', chatId, label],
    known,
    find: async (before) => findNew(await loadMessageStatuses(chatId), label, before),
    create: async () => {
      const reply = await postLabel(chatPath(chatId, 'statuses'), label);
      return readChatMessageStatuses([withLabel(reply.status ?? reply, label)])[0];
    },
  });

export async function removeTopic(chatId: string, topicId: string): Promise<void> {
  const path = chatPath(chatId, 'topics', topicId);
  await orRefuse('Не удалось удалить тему', socketApiRequest({ method: 'DELETE', path }));
}

export async function removeMessageStatus(chatId: string, statusId: string): Promise<void> {
  const path = chatPath(chatId, 'statuses', statusId);
  await orRefuse('Не удалось удалить статус', socketApiRequest({ method: 'DELETE', path }));
}

const create = <Label, Known>(fallback: string, creation: Creation<Label, Known>): Promise<Label> =>
  orQuoteService(fallback, createOnce(creation));

const postLabel = async (path: string, { title, color }: NewLabel) =>
  asRecord(await socketApiRequest({ method: 'POST', path, body: { title, color } }));

const findNew = <Label extends ChatTopic | ChatMessageStatus>(
  labels: readonly Label[],
  { title }: NewLabel,
  known: readonly Label[],
): Label | undefined => labels.find((label) => label.title === title && !known.some(({ id }) => id === label.id));

/** Fields that are missing in the answer keep the values that were sent. */
function withLabel(answer: unknown, { title, color }: NewLabel): Record<string, unknown> {
  const record = asRecord(answer);
  return { ...record, title: record.title || title, color: record.color || color };
}
