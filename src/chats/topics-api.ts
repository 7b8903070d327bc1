/** The topics of groups as the user sees them: the open group shows them, and every new message needs its topic. */

import { errorStatus, isRefused } from '../core/api/api-errors';
import { chatPath } from '../core/api/paths';
import { checkServerReachable } from '../core/api/reachability';
import { socketApiRequest } from '../core/api/socket-request';
import { readTopicList, type TopicList } from '../core/records/chat-topics';
import type { Message } from '../core/records/message';
import { findChat, messagesOf, useChatStore } from '../core/stores/chat-store';
import { isLocalOnlyMessage } from '../core/stores/message-merge';
import { pause } from '../platform/browser/pause';

/** The last known topics of each group. */
const known = new Map<string, TopicList>();

export const knownTopics = (chatId: string): TopicList | undefined => known.get(chatId);

/** How often in a row the service could not tell the topics of a group, although it answers. */
const failures = new Map<string, number>();
const LASTING_FAILURES = 3;
const PATIENCE_MS = 2000;

/** Whether the service lastingly fails to tell the topics. Whoever waits for them must then go on without. */
export const areTopicsOutOfReach = (chatId: string): boolean => (failures.get(chatId) ?? 0) >= LASTING_FAILURES;

export async function loadTopics(chatId: string): Promise<TopicList> {
  try {
    const path = chatPath(chatId, 'topics');
    const list = readTopicList(await socketApiRequest({ path, fallbackOnSocketFailure: true }));
    failures.delete(chatId);
    return list;
  } catch (error) {
    // The service has no topics for this user. If it had some before, unsent messages still belong there.
    if (isRefused(error)) return known.get(chatId) ?? { topics: [], allHidden: false };
    // Without any answer to anything, messages do not get through either.
    const isAnswering = errorStatus(error) !== undefined || (await checkServerReachable(true));
    failures.set(chatId, isAnswering ? (failures.get(chatId) ?? 0) + 1 : 0);
    throw error;
  }
}

/**
 * Remembers the topics of a group. Its unsent messages may have been written before their topic was known, or in one that
 * was deleted.
 */
export function noteTopics(chatId: string, list: TopicList): void {
  known.set(chatId, list);
  for (const message of messagesOf(chatId).filter(isLocalOnlyMessage)) {
    const topicId = knownTopicFor(chatId, message);
    if (topicId !== (message.topicId ?? null)) useChatStore.getState().patchMessage(chatId, message.id, { topicId });
  }
}

/** The topic that is on screen after the list of topics has changed. */
export function keptTopic({ topics, allHidden }: TopicList, activeId: string | null): string | null {
  const shown = topics.filter(({ hidden }) => !hidden);
  if (shown.some(({ id }) => id === activeId)) return activeId;
  return allHidden ? (shown[0]?.id ?? null) : null;
}

/** Whether the last known list has a topic. It may lack one that is new. */
export const isTopicKnown = (chatId: string, topicId: string): boolean =>
  known.get(chatId)?.topics.some(({ id }) => id === topicId) === true;

type Place = Pick<Message, 'topicId' | 'parentMessageId'>;

/**
 * The topic of a new message, as far as the topics are known. Where the user has hidden the entry "Все", a message without
 * a topic would disappear from the writer's sight, so it goes to the first topic.
 */
export function knownTopicFor(chatId: string, { topicId, parentMessageId }: Place): string | null {
  const list = known.get(chatId);
  const isPlaced = parentMessageId || !list || (topicId && isTopicKnown(chatId, topicId));
  return isPlaced ? (topicId ?? null) : keptTopic(list, null);
}

/**
 * The same, but asks for the topics first if they are not known. Fails without them, unless they are out of reach: then
 * the message waits only a moment, because they may be back.
 */
export async function findTopicFor(chatId: string, place: Place): Promise<string | null> {
  const { topicId, parentMessageId } = place;
  const isKnown = topicId ? isTopicKnown(chatId, topicId) : known.has(chatId);
  if (!isKnown && !parentMessageId && findChat(chatId)?.kind === 'group') {
    const asked = loadTopics(chatId).then((list) => noteTopics(chatId, list));
    try {
      await (areTopicsOutOfReach(chatId) ? Promise.race([asked, pause(PATIENCE_MS)]) : asked);
    } catch (error) {
      if (!areTopicsOutOfReach(chatId)) throw error;
    }
  }
  return knownTopicFor(chatId, place);
}
