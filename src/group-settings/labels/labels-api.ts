/** Requests about the topics of a group and the statuses for its messages. */

import { orQuoteService, orRefuse } from '../../chats/refusals';
import { chatPath } from '../../core/api/paths';
import { socketApiRequest } from '../../core/api/socket-request';
import type { Chat } from '../../core/records/chat';
import {
  type ChatMessageStatus,
  type ChatTopic,
  readChatMessageStatuses,
  readChatTopics,
} from '../../core/records/chat-topics';
import { asRecord } from '../../core/text/values';

/** The topics as one person sees them; `allHidden` switches off the entry "Все", which shows them together. */
export interface TopicList {
  topics: readonly ChatTopic[];
  allHidden: boolean;
}

/** A topic's id, or the entry "Все". */
export type TopicTarget = string | 'all';

export const loadTopics = async (chatId: string): Promise<TopicList> =>
  readTopicList(await socketApiRequest({ path: chatPath(chatId, 'topics') }));

export const loadMessageStatuses = async (chatId: string): Promise<ChatMessageStatus[]> =>
  readChatMessageStatuses(asRecord(await socketApiRequest({ path: chatPath(chatId, 'statuses') })).statuses);

export interface TopicsAndStatuses {
  /** Absent when the service did not tell. */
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

/** Resolves with the list as the service has it now, and the topics in its own form for whoever listens. */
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

export async function createTopic(chatId: string, label: NewLabel): Promise<ChatTopic | undefined> {
  const reply = await create(chatPath(chatId, 'topics'), label, 'Не удалось создать тему');
  return readChatTopics([withLabel(reply.topic ?? reply, label)])[0];
}

export async function createMessageStatus(chatId: string, label: NewLabel): Promise<ChatMessageStatus | undefined> {
  const reply = await create(chatPath(chatId, 'statuses'), label, 'Не удалось создать статус');
  return readChatMessageStatuses([withLabel(reply.status ?? reply, label)])[0];
}

export async function removeTopic(chatId: string, topicId: string): Promise<void> {
  const path = chatPath(chatId, 'topics', topicId);
  await orRefuse('Не удалось удалить тему', socketApiRequest({ method: 'DELETE', path }));
}

export async function removeMessageStatus(chatId: string, statusId: string): Promise<void> {
  const path = chatPath(chatId, 'statuses', statusId);
  await orRefuse('Не удалось удалить статус', socketApiRequest({ method: 'DELETE', path }));
}

function readTopicList(reply: unknown): TopicList {
  const { topics, allHidden } = asRecord(reply);
  return { topics: readChatTopics(topics), allHidden: Boolean(allHidden) };
}

const create = async (path: string, { title, color }: NewLabel, fallback: string) =>
  asRecord(await orQuoteService(fallback, socketApiRequest({ method: 'POST', path, body: { title, color } })));

/** What the service leaves out of its answer is as it was sent. */
function withLabel(answer: unknown, { title, color }: NewLabel): Record<string, unknown> {
  const record = asRecord(answer);
  return { ...record, title: record.title || title, color: record.color || color };
}
