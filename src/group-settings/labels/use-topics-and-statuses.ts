import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { emitAppEvent } from '../../core/events';
import type { Chat } from '../../core/records/chat';
import type { ChatMessageStatus } from '../../core/records/chat-topics';
import { confirmAction } from '../../ui/layers/confirm-action';
import { type Attempt, Refusal } from '../../chats/refusals';
import {
  createMessageStatus,
  createTopic,
  loadTopicsAndStatuses,
  type NewLabel,
  setTopicVisibility,
  type TopicList,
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

/** The state and actions of the topics and message statuses in a group's settings. */
export function useTopicsAndStatuses(chat: Chat, attempt: Attempt) {
  const { id: chatId, kind } = chat;
  const [list, setList] = useState<TopicList>({ topics: [], allHidden: false });
  const [statuses, setStatuses] = useState<readonly ChatMessageStatus[]>([]);
  const [newTopic, setNewTopic] = useState<NewLabel>({ title: '', color: TOPIC_STATUS_COLORS[0] });
  const [newStatus, setNewStatus] = useState<NewLabel>({ title: '', color: TOPIC_STATUS_COLORS[1] });
  const [creating, setCreating] = useState<'topic' | 'status' | null>(null);
  const [switching, setSwitching] = useState<TopicTarget | null>(null);
  const changes = useRef(0);

  const load = async (): Promise<void> => {
    const known = changes.current;
    const loaded = await loadTopicsAndStatuses({ id: chatId, kind });
    // The list has changed since the request, so the answer is outdated.
    if (changes.current !== known) return load();
    if (loaded.topics) setList(loaded.topics);
    if (loaded.statuses) setStatuses(loaded.statuses);
  };
  const loadFirst = useEffectEvent(load);

  useEffect(() => {
    void loadFirst();
  }, [chatId, kind]);

  const switchTopic = (target: TopicTarget, isOn: boolean) => {
    if (switching !== null || isTopicOn(list, target) === isOn) return;
    const tell = ({ allHidden }: TopicList) =>
      emitAppEvent('chat-topics-updated', target === 'all' ? { chatId, allHidden } : { chatId });

    return attempt(async () => {
      if (isLastTopicOn(list, target)) throw new Refusal('Хотя бы одна тема должна оставаться включённой');
      setSwitching(target);
      const switched = withTopicSwitched(list, target, isOn);
      setList(switched);
      tell(switched);
      try {
        const answer = await setTopicVisibility(chatId, target, isOn);
        setList(answer.list);
        emitAppEvent('chat-topics-updated', { chatId, allHidden: answer.list.allHidden, topics: answer.records });
      } catch (error) {
        setList(list);
        tell(list);
        throw error;
      } finally {
        changes.current += 1;
        setSwitching(null);
      }
    });
  };

  const addTopic = () =>
    create('topic', async () => {
      const topic = await createTopic(chatId, trimmed(newTopic), list.topics);
      if (topic) setList(({ topics, allHidden }) => ({ topics: withFirst(topic, topics), allHidden }));
      setNewTopic((typed) => withoutSent(typed, newTopic));
    });

  const addStatus = () =>
    create('status', async () => {
      const status = await createMessageStatus(chatId, trimmed(newStatus), statuses);
      if (status) setStatuses((known) => withFirst(status, known));
      setNewStatus((typed) => withoutSent(typed, newStatus));
    });

  const create = async (what: 'topic' | 'status', work: () => Promise<void>) => {
    setCreating(what);
    await attempt(work);
    changes.current += 1;
    setCreating(null);
  };

  const removeTopic = (topicId: string) =>
    attempt(async () => {
      const question = 'Удалить тему чата? Все сообщения этой темы будут удалены для всех участников.';
      if (!(await confirmAction(question))) return;
      setList(({ topics, allHidden }) => ({ topics: topics.filter(({ id }) => id !== topicId), allHidden }));
      await orReload(deleteTopic(chatId, topicId), () => setList(list));
    });

  const removeStatus = (statusId: string) =>
    attempt(async () => {
      if (!(await confirmAction('Удалить статус участников? Он будет убран из всех сообщений чата.'))) return;
      setStatuses((known) => known.filter(({ id }) => id !== statusId));
      await orReload(deleteMessageStatus(chatId, statusId), () => setStatuses(statuses));
    });

  /** When the service refuses a deletion, the entry returns and the list is loaded again. */
  const orReload = async (deletion: Promise<void>, restore: () => void) => {
    try {
      await deletion;
      changes.current += 1;
    } catch (error) {
      restore();
      void load();
      throw error;
    }
  };

  return {
    list,
    statuses,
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

const withFirst = <Label extends { id: string }>(label: Label, labels: readonly Label[]): Label[] => [
  label,
  ...labels.filter(({ id }) => id !== label.id),
];
