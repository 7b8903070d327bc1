/*
 * Covers the rule that one topic entry has to stay on, and the immediate effects of deletions on
 * the messages in the chat store. The deletion tests run the real store and request code over a
 * mocked socket request that fails. They look at the store twice: right after the call, and again
 * once the rejection has arrived.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { socketApiRequest } from '../../core/api/socket-request';
import type { Chat } from '../../core/records/chat';
import type { TopicList } from '../../core/records/chat-topics';
import type { Message } from '../../core/records/message';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { deleteMessageStatus, deleteTopic, isLastTopicOn } from './topics';

// Only the lowest layer is replaced, so the wording of refusals and the restoring of messages are
// really exercised.
vi.mock('../../core/api/socket-request', () => ({ socketApiRequest: vi.fn() }));

/** Creates a topic list. "+a" is a shown topic, "-a" a hidden one. */
const listOf = (all: 'all on' | 'all off', ...topics: string[]): TopicList => ({
  allHidden: all === 'all off',
  topics: topics.map((topic) => ({ id: topic.slice(1), title: topic, color: '', hidden: topic.startsWith('-') })),
});

// "Все" counts as an entry of its own. With 'all off', '+a' and '-b' the count is 1, so 'a' is the
// last one on. With 'all on' and '+a' it is 2, so neither is. An entry that is off, like 'b', is
// never the last one on.
it.each([
  [listOf('all off', '+a', '-b'), 'a', true],
  [listOf('all off', '+a', '-b'), 'b', false],
  [listOf('all off', '+a', '+b'), 'a', false],
  [listOf('all on', '+a'), 'a', false],
  [listOf('all on', '-a'), 'all', true],
  [listOf('all on'), 'all', true],
  [listOf('all on', '+a'), 'all', false],
])('knows the last entry that is on', (list, target, isLast) => {
  expect(isLastTopicOn(list, target)).toBe(isLast);
});

describe('a deletion', () => {
  // The ids are numbers here, while the deletion is given the string '9', so the match has to
  // compare them as strings.
  const status = (id: number) => ({ id, title: '', color: '', count: 1, userIds: [7], createdAt: '' });
  const message = (id: string, more: Partial<Message>) =>
    ({ id, from: 'them', kind: 'text', text: id, ...more }) as Message;
  const messages = [
    message('1', { topicId: '5', messageStatuses: [status(8), status(9)] }),
    message('2', { topicId: null, messageStatuses: [status(9)] }),
    message('3', { topicId: '5' }),
  ];

  // The store is shared by the tests, so the chat is set anew before each one.
  beforeEach(() => {
    const pinnedMessages = [{ id: '1' }, { id: '2' }];
    const chat = { id: '17', kind: 'group', name: '', unread: 0, messages, pinnedMessages, lastMessageId: '3' };
    useChatStore.setState({ chats: [chat as unknown as Chat] });
  });

  const shown = () => findChat('17')?.messages?.map(({ id }) => id);

  it('of a topic removes its messages at once, and restores them when the service refuses', async () => {
    vi.mocked(socketApiRequest).mockRejectedValue(new Error('Тема не найдена'));
    const before = findChat('17');
    const deletion = deleteTopic('17', '5');
    // There is no await before this line, so it passes only if the messages are removed
    // synchronously, before the service has answered.
    expect(shown()).toEqual(['2']);
    await expect(deletion).rejects.toMatchObject({ message: 'Не удалось удалить тему', reason: 'Тема не найдена' });
    expect(shown()).toEqual(['1', '2', '3']);
    // Removing messages can also affect the last message and the pinned ones, so these have to be
    // restored too.
    expect(findChat('17')).toMatchObject({ lastMessageId: '3', pinnedMessages: before?.pinnedMessages });
  });

  it('of a status removes only this status from the messages, and restores it when the service refuses', async () => {
    const marks = () => findChat('17')?.messages?.map((one) => one.messageStatuses?.map(({ id }) => id));
    vi.mocked(socketApiRequest).mockRejectedValue(new Error('Socket API timeout'));
    const deletion = deleteMessageStatus('17', '9');
    // Message 2 keeps an empty list after losing its only status, and message 3, which never had a
    // list, does not gain one.
    expect(marks()).toEqual([[8], [], undefined]);
    // A timeout is not an explanation from the service, so unlike 'Тема не найдена' it is not
    // passed on as the reason.
    await expect(deletion).rejects.toMatchObject({ message: 'Не удалось удалить статус', reason: undefined });
    expect(marks()).toEqual([[8, 9], [9], undefined]);
  });
});
