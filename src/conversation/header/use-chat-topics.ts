import { useEffect, useMemo, useState } from 'react';
import {
  areTopicsOutOfReach,
  isTopicKnown,
  keptTopic,
  knownTopics,
  loadTopics,
  noteTopics,
} from '../../chats/topics-api';
import { getSocket } from '../../core/connection/socket';
import { onAppEvent } from '../../core/events';
import { onReturn, retryDelay } from '../../core/on-return';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { readChatTopics, type TopicList } from '../../core/records/chat-topics';
import { createChanges } from '../../core/stores/changes';
import { findMessage, messagesOf, useChatStore } from '../../core/stores/chat-store';
import { jumpToMessage } from '../scroll/jump-to-message';
import type { OpenTopic } from '../scroll/topic-reads';
import type { ConversationView } from '../view/conversation-view';

interface KnownTopics extends TopicList {
  /**
   * False until the service has answered for a group, or lastingly fails to. The view of all messages may have to go then.
   */
  isKnown: boolean;
}

const NO_TOPICS: TopicList = { topics: [], allHidden: false };

/** The topics of an open group. When the active topic disappears, the history changes to another one. */
export function useChatTopics(view: ConversationView, kind: Chat['kind']): KnownTopics {
  const { chatId } = view;
  const [state, setState] = useState<KnownTopics>(() => ({
    ...(knownTopics(chatId) ?? NO_TOPICS),
    isKnown: kind !== 'group',
  }));

  useEffect(() => {
    if (kind !== 'group') return;
    let failures = 0;
    let nextTry: ReturnType<typeof setTimeout> | undefined;
    let isOver = false;
    const asked = new Set<string>();
    const changes = createChanges<TopicList>({
      read: () => knownTopics(chatId) ?? NO_TOPICS,
      show: (next) => {
        noteTopics(chatId, next);
        if (isOver) return;
        setState({ ...next, isKnown: true });
        showKeptTopic(view, next);
      },
    });
    const reload = async () => {
      clearTimeout(nextTry);
      nextTry = undefined;
      const take = changes.ask();
      try {
        take(await loadTopics(chatId));
        failures = 0;
      } catch {
        // The known topics stay on screen.
        failures += 1;
        if (isOver) return;
        nextTry = setTimeout(reload, retryDelay(failures));
        if (areTopicsOutOfReach(chatId)) setState((shown) => ({ ...shown, isKnown: true }));
      }
    };

    /** Nobody tells of a new topic but its first message. */
    const findNewTopic = () => {
      const newId = messagesOf(chatId).at(-1)?.topicId;
      if (!newId || asked.has(newId) || !knownTopics(chatId) || isTopicKnown(chatId, newId)) return;
      asked.add(newId);
      void reload();
    };

    void reload();
    // While the device was away, topics may have been deleted.
    const socket = getSocket();
    socket.on('connect', reload);
    const stops = [
      useChatStore.subscribe(findNewTopic),
      onReturn(() => nextTry !== undefined && reload()),
      onAppEvent('chat-topics-updated', (detail) => {
        if (detail.chatId !== chatId) return;
        if (!detail.topics && detail.allHidden === undefined) return void reload();
        changes.confirm(({ topics, allHidden }) => ({
          topics: detail.topics ? readChatTopics(detail.topics) : topics,
          allHidden: detail.allHidden ?? allHidden,
        }));
      }),
    ];
    return () => {
      isOver = true;
      clearTimeout(nextTry);
      socket.off('connect', reload);
      for (const stop of stops) stop();
    };
  }, [view, chatId, kind]);

  return state;
}

/** Stays with the active topic. If the view of all messages goes, the reader stays with the message that they read. */
function showKeptTopic(view: ConversationView, topics: TopicList): void {
  const { chatId, history, scroller } = view;
  const { topicId } = history.state.getState();
  const place = scroller.place();
  const isViewGone = topics.allHidden && topicId === null;
  const read = isViewGone && typeof place !== 'number' ? findMessage(chatId, place[0]?.messageId ?? '') : undefined;
  const keptId = keptTopic(topics, read?.topicId ?? topicId);
  history.selectTopic(keptId);
  // Of the new topic, only the newest messages are loaded.
  if (read && read.topicId === keptId) void jumpToMessage(view, read.id);
}

/** The topic on screen; null for all messages, and undefined until the topics are known. */
export function useOpenTopic(state: KnownTopics, topicId: string | null): OpenTopic | null | undefined {
  const { topics, allHidden, isKnown } = state;
  return useMemo(() => {
    // A topic that is missing here is new. Its messages stay unread until it is shown.
    const needsReader = ({ topicId: id, system }: Message) =>
      !allHidden || (id ? !topics.some((topic) => topic.id === id && topic.hidden) : !system);
    if (topicId !== null) return { id: topicId, needsReader };
    return isKnown ? null : undefined;
  }, [topics, allHidden, isKnown, topicId]);
}
