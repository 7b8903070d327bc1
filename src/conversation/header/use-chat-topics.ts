import { useEffect, useMemo, useState } from 'react';
import { onAppEvent } from '../../core/events';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { type ChatTopic, readChatTopics } from '../../core/records/chat-topics';
import { createChanges } from '../../core/stores/changes';
import { loadTopics } from '../../group-settings/labels/labels-api';
import type { ChatHistory } from '../history/chat-history';
import type { OpenTopic } from '../scroll/topic-reads';

export interface TopicState {
  /** The topics that the user has not hidden, in the group's order. */
  topics: readonly ChatTopic[];
  /** True when there is no view of all topics together. Then one topic is always active. */
  allHidden: boolean;
}

interface KnownTopics extends TopicState {
  /** False until the service has answered for a group. The view of all messages may have to go then. */
  isKnown: boolean;
}

const NO_TOPICS: TopicState = { topics: [], allHidden: false };

/** The topic that is active after the list of topics has changed. */
export function keptTopic({ topics, allHidden }: TopicState, activeId: string | null): string | null {
  if (topics.some(({ id }) => id === activeId)) return activeId;
  return allHidden ? (topics[0]?.id ?? null) : null;
}

/** The topics of an open group. When the active topic disappears, the history changes to another one. */
export function useChatTopics({ id: chatId, kind }: Pick<Chat, 'id' | 'kind'>, history: ChatHistory): KnownTopics {
  const [state, setState] = useState<KnownTopics>({ ...NO_TOPICS, isKnown: kind !== 'group' });

  useEffect(() => {
    if (kind !== 'group') return;
    let present = NO_TOPICS;
    let isOver = false;
    const changes = createChanges<TopicState>({
      read: () => present,
      show: (next) => {
        if (isOver) return;
        present = next;
        setState({ ...next, isKnown: true });
        history.selectTopic(keptTopic(next, history.state.getState().topicId));
      },
    });
    const reload = async () => {
      const take = changes.ask();
      const { topics, allHidden } = await loadTopics(chatId).catch(() => NO_TOPICS);
      take({ topics: topics.filter(isShown), allHidden });
    };

    void reload();
    const stop = onAppEvent('chat-topics-updated', (detail) => {
      if (detail.chatId !== chatId) return;
      if (!detail.topics && detail.allHidden === undefined) return void reload();
      changes.confirm(({ topics, allHidden }) => ({
        topics: detail.topics ? readChatTopics(detail.topics).filter(isShown) : topics,
        allHidden: detail.allHidden ?? allHidden,
      }));
    });
    return () => {
      isOver = true;
      stop();
    };
  }, [chatId, kind, history]);

  return state;
}

/** The topic on screen; null for all messages, and undefined until the topics are known. */
export function useOpenTopic(state: KnownTopics, topicId: string | null): OpenTopic | null | undefined {
  const { topics, allHidden, isKnown } = state;
  return useMemo(() => {
    const canBeSeen = (message: Message) => !allHidden || topics.some(({ id }) => id === message.topicId);
    if (topicId !== null) return { id: topicId, canBeSeen };
    return isKnown ? null : undefined;
  }, [topics, allHidden, isKnown, topicId]);
}

const isShown = ({ hidden }: ChatTopic): boolean => !hidden;
