/** Topics of a group and the statuses for its messages: their rules and the calls behind them. */

import { socketApiRequest } from '../../core/api/socket-request';
import type { Chat } from '../../core/records/chat';
import {
  type ChatMessageStatus,
  type ChatTopic,
  readChatMessageStatuses,
  readChatTopics,
} from '../../core/records/chat-topics';
import type { Message } from '../../core/records/message';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { asRecord } from '../../core/text/values';
import { orQuoteService, orRefuse } from '../../chats/refusals';

/** Colours that a topic or a status may have. */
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

/** The topics as one person sees them; `allHidden` switches off the entry "Все", which shows them together. */
export interface TopicList {
  topics: readonly ChatTopic[];
  allHidden: boolean;
}

/** A topic's id, or the entry "Все". */
export type TopicTarget = string | 'all';

export const isTopicOn = ({ topics, allHidden }: TopicList, target: TopicTarget): boolean =>
  target === 'all' ? !allHidden : topics.some(({ id, hidden }) => id === target && !hidden);

/** At least one entry stays on, or the conversation would have nothing to show. */
export function isLastTopicOn(list: TopicList, target: TopicTarget): boolean {
  const countOn = (list.allHidden ? 0 : 1) + list.topics.filter(({ hidden }) => !hidden).length;
  return isTopicOn(list, target) && countOn === 1;
}

export const withTopicSwitched = ({ topics, allHidden }: TopicList, target: TopicTarget, isOn: boolean): TopicList =>
  target === 'all'
    ? { topics, allHidden: !isOn }
    : { topics: topics.map((topic) => (topic.id === target ? { ...topic, hidden: !isOn } : topic)), allHidden };

export interface TopicsAndStatuses {
  /** Absent when the service did not tell. */
  topics?: TopicList;
  statuses?: ChatMessageStatus[];
}

export async function loadTopicsAndStatuses({ id, kind }: Pick<Chat, 'id' | 'kind'>): Promise<TopicsAndStatuses> {
  if (kind !== 'group') return { topics: { topics: [], allHidden: false }, statuses: [] };
  const [topics, statuses] = await Promise.allSettled(
    ['topics', 'statuses'].map((list) => socketApiRequest({ path: chatPath(id, list) })),
  );
  return {
    topics: topics?.status === 'fulfilled' ? readTopicList(topics.value) : undefined,
    statuses: statuses?.status === 'fulfilled' ? readChatMessageStatuses(asRecord(statuses.value).statuses) : undefined,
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

/** Takes the topic's messages away at once, and brings them back when the service keeps them. */
export async function deleteTopic(chatId: string, topicId: string): Promise<void> {
  const { removeMessage, mergeMessages, upsertChat } = useChatStore.getState();
  const pinnedMessages = findChat(chatId)?.pinnedMessages;
  const removed = messagesOf(chatId).filter((message) => String(message.topicId) === topicId);
  for (const { id } of removed) removeMessage(chatId, id);
  try {
    const path = chatPath(chatId, 'topics', topicId);
    await orRefuse('Не удалось удалить тему', socketApiRequest({ method: 'DELETE', path }));
  } catch (error) {
    mergeMessages(chatId, removed);
    const chat = findChat(chatId);
    if (chat) upsertChat({ ...chat, pinnedMessages });
    throw error;
  }
}

/** Takes the status off all loaded messages at once, and puts it back when the service keeps it. */
export async function deleteMessageStatus(chatId: string, statusId: string): Promise<void> {
  const { patchMessage } = useChatStore.getState();
  const isOther = ({ id }: { id: unknown }) => String(id) !== statusId;
  const marked = messagesOf(chatId).filter(({ messageStatuses = [] }) => !messageStatuses.every(isOther));
  for (const { id, messageStatuses } of marked) {
    patchMessage(chatId, id, { messageStatuses: messageStatuses?.filter(isOther) });
  }
  try {
    const path = chatPath(chatId, 'statuses', statusId);
    await orRefuse('Не удалось удалить статус', socketApiRequest({ method: 'DELETE', path }));
  } catch (error) {
    for (const { id, messageStatuses } of marked) patchMessage(chatId, id, { messageStatuses });
    throw error;
  }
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

const messagesOf = (chatId: string): readonly Message[] => findChat(chatId)?.messages ?? [];

const chatPath = (chatId: string, ...parts: string[]): string =>
  ['/chats', ...[chatId, ...parts].map(encodeURIComponent)].join('/');
