/*
 * Keeps the topics and statuses of one group for its settings and carries out the user's actions
 * on them. Both lists are loaded on mount and again whenever there is news of the chat. Switching
 * and deleting change the shown list first and then wait for the service, while a created label is
 * added only after the service has answered. When a switch or deletion fails, the lists are loaded
 * again. Changes to topics, apart from deletions, are also announced by an app event for listeners
 * outside the settings.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { emitAppEvent } from '../../core/events';
import { onChatNews } from '../../core/realtime/chat-news';
import type { Chat } from '../../core/records/chat';
import type { ChatMessageStatus, ChatTopic, TopicList } from '../../core/records/chat-topics';
import { useChanges } from '../../core/stores/use-changes';
import { confirmAbout } from '../../ui/layers/confirm-action';
import { Refusal } from '../../ui/layers/refusals';
import type { Attempt } from '../../ui/layers/use-refusals';
import {
  createMessageStatus,
  createTopic,
  loadTopicsAndStatuses,
  type NewLabel,
  setTopicVisibility,
  type TopicTarget,
} from './labels-api';
import {
  deleteMessageStatus,
  deleteTopic,
  isLastTopicOn,
  isTopicOn,
  TOPIC_STATUS_COLORS,
  withTopicSwitched,
} from './topics';

/**
 * These two constants are compared by identity to tell "not loaded" from "loaded and empty". They
 * have to stay single shared objects: an equal literal written elsewhere would count as loaded.
 */
const TOPICS_NOT_LOADED: TopicList = { topics: [], allHidden: false };
const STATUSES_NOT_LOADED: readonly ChatMessageStatus[] = [];

/** The state and actions of the topics and message statuses in a group's settings. */
export function useTopicsAndStatuses(chat: Chat, attempt: Attempt) {
  const { id: chatId, kind } = chat;
  const [list, topicChanges] = useChanges(TOPICS_NOT_LOADED);
  const [statuses, statusChanges] = useChanges(STATUSES_NOT_LOADED);
  const [newTopic, setNewTopic] = useState<NewLabel>({ title: '', color: TOPIC_STATUS_COLORS[0] });
  const [newStatus, setNewStatus] = useState<NewLabel>({ title: '', color: TOPIC_STATUS_COLORS[1] });
  const [creating, setCreating] = useState<'topic' | 'status' | null>(null);
  const [switching, setSwitching] = useState<TopicTarget | null>(null);

  const load = async (): Promise<void> => {
    // Both lists are asked for before the request starts, so that each reply is tied to the moment
    // of asking and not to that of its arrival.
    const [takeTopics, takeStatuses] = [topicChanges.ask(), statusChanges.ask()];
    const loaded = await loadTopicsAndStatuses({ id: chatId, kind });
    // The two requests can fail separately. A missing part leaves its shown list as it is, and the
    // other part is still taken.
    if (loaded.topics) takeTopics(loaded.topics);
    if (loaded.statuses) takeStatuses(loaded.statuses);
  };
  // The effect can call the latest `load` without depending on it. As a plain dependency, `load`
  // is new in each render and would restart the effect every time.
  const loadNow = useEffectEvent(load);

  useEffect(() => {
    void loadNow();
    return onChatNews(chatId, () => void loadNow());
  }, [chatId, kind]);

  const switchTopic = (target: TopicTarget, isOn: boolean) => {
    // One switch is saved at a time, and a request for the state that is already shown does
    // nothing.
    if (switching !== null || isTopicOn(list, target) === isOn) return;
    const tell = () => {
      // Read from the changes and not from `list`, which still holds the value of the render in
      // which the switch was used.
      const { allHidden } = topicChanges.read();
      emitAppEvent('chat-topics-updated', target === 'all' ? { chatId, allHidden } : { chatId });
    };

    return attempt(async () => {
      // Thrown inside `attempt`, so that it is reported like a refusal by the service. If "Все" is
      // off and one topic is on, turning that topic off ends here, before anything is changed or
      // sent.
      if (isLastTopicOn(list, target)) throw new Refusal('Хотя бы одна тема должна оставаться включённой');
      setSwitching(target);
      const take = topicChanges.ask();
      const change = topicChanges.make(
        (shown) => withTopicSwitched(shown, target, isOn),
        () => setTopicVisibility(chatId, target, isOn),
      );
      // Announced before the answer, so that listeners follow the switch as quickly as this list
      // does.
      tell();
      try {
        const answer = await orReload(change);
        // The service's list replaces the provisional one, so it also brings in changes that
        // others have made.
        take(answer.list);
        emitAppEvent('chat-topics-updated', { chatId, allHidden: answer.list.allHidden, topics: answer.records });
      } catch (error) {
        // Listeners have already heard of the switch, so after a failure they are told again, with
        // `allHidden` read afresh.
        tell();
        throw error;
      } finally {
        setSwitching(null);
      }
    });
  };

  const addTopic = () =>
    create('topic', async () => {
      const topic = await createTopic(chatId, trimmed(newTopic), list.topics);
      if (topic) topicChanges.confirm(({ topics, allHidden }) => ({ topics: withFirst(topic, topics), allHidden }));
      // The user may have left the settings meanwhile.
      emitAppEvent('chat-topics-updated', { chatId });
      // Compared with the untrimmed draft, because that is what the field holds: "Bug " would
      // never equal the sent "Bug" and would stay in the field.
      setNewTopic((typed) => withoutSent(typed, newTopic));
    });

  const addStatus = () =>
    create('status', async () => {
      const status = await createMessageStatus(chatId, trimmed(newStatus), statuses);
      if (status) statusChanges.confirm((known) => withFirst(status, known));
      setNewStatus((typed) => withoutSent(typed, newStatus));
    });

  const create = async (what: 'topic' | 'status', work: () => Promise<void>) => {
    setCreating(what);
    await attempt(work);
    setCreating(null);
  };

  const removeTopic = ({ id: topicId, title }: ChatTopic) =>
    attempt(async () => {
      const question = 'Удалить тему чата? Все сообщения этой темы будут удалены для всех участников.';
      if (!(await confirmAbout(title, question))) return;
      // Two places change at once: the topic leaves this list, and `deleteTopic` takes its
      // messages out of the chat store.
      const deletion = topicChanges.make(
        ({ topics, allHidden }) => ({ topics: without(topicId, topics), allHidden }),
        () => deleteTopic(chatId, topicId),
      );
      await orReload(deletion);
    });

  const removeStatus = ({ id: statusId, title }: ChatMessageStatus) =>
    attempt(async () => {
      const question = 'Удалить статус участников? Он будет убран из всех сообщений чата.';
      if (!(await confirmAbout(title, question))) return;
      const deletion = statusChanges.make(
        (known) => without(statusId, known),
        () => deleteMessageStatus(chatId, statusId),
      );
      await orReload(deletion);
    });

  /** The service may have made a change that has failed, or refused it because the list is out of date. */
  const orReload = async <Reply>(change: Promise<Reply>): Promise<Reply> => {
    try {
      return await change;
    } catch (error) {
      // Not awaited, so the user sees the error without waiting for the reload.
      void load();
      throw error;
    }
  };

  return {
    list,
    areTopicsKnown: list !== TOPICS_NOT_LOADED,
    statuses,
    areStatusesKnown: statuses !== STATUSES_NOT_LOADED,
    newTopic,
    setNewTopic,
    newStatus,
    setNewStatus,
    creating,
    switching,
    switchTopic,
    addTopic,
    addStatus,
    removeTopic,
    removeStatus,
  };
}

const trimmed = ({ title, color }: NewLabel): NewLabel => ({ title: title.trim(), color });

/** Clears the title that was sent. A title that the user has typed since then stays. */
const withoutSent = (typed: NewLabel, sent: NewLabel): NewLabel =>
  typed.title === sent.title ? { ...typed, title: '' } : typed;

const without = <Label extends { id: string }>(labelId: string, labels: readonly Label[]): Label[] =>
  labels.filter(({ id }) => id !== labelId);

/**
 * Drops an entry with the same id first, so a label that a reload has already brought in is not
 * listed twice: b put into [a, b] gives [b, a].
 */
const withFirst = <Label extends { id: string }>(label: Label, labels: readonly Label[]): Label[] => [
  label,
  ...without(label.id, labels),
];
