/*
 * Checks what happens to messages in groups when the topics cannot be loaded. A refusal falls back
 * to the last known list, while other failures are counted until messages may go without a topic.
 * The tests share the module's maps, so each uses its own chat ids.
 */
import { expect, it, vi } from 'vitest';
import { ApiError } from '../core/api/api-errors';
import { socketApiRequest } from '../core/api/socket-request';
import type { Chat } from '../core/records/chat';
import { useChatStore } from '../core/stores/chat-store';
import { findTopicFor, loadTopics, noteTopics } from './topics-api';

vi.mock('../core/api/socket-request', () => ({ socketApiRequest: vi.fn() }));
vi.mock('../core/api/reachability', () => ({ checkServerReachable: async () => isReachable }));

let isReachable = true;

it('leaves messages in their topic when the service refuses to tell the topics again', async () => {
  const pears = { id: '5', title: 'Груши' };
  vi.mocked(socketApiRequest).mockResolvedValueOnce({ topics: [pears] });
  noteTopics('7', await loadTopics('7'));
  vi.mocked(socketApiRequest).mockRejectedValue(new ApiError('Нельзя', 403));
  const again = await loadTopics('7');
  expect(again).toMatchObject({ topics: [pears] });
  noteTopics('7', again);
  expect(await findTopicFor('7', { topicId: '5' })).toBe('5');
  expect(await loadTopics('8')).toEqual({ topics: [], allHidden: false });
});

it('lets messages go without topics if only the call for them gets no answer', async () => {
  useChatStore.setState({ chats: [{ id: '9', kind: 'group' } as Chat] });
  vi.mocked(socketApiRequest).mockReset().mockRejectedValue(new Error('timeout'));
  const find = () => findTopicFor('9', {}).catch(() => 'unknown');
  isReachable = false;
  // Five failures exceed the limit of three, but with the service unreachable the count is set to
  // 0 each time. Once it is reachable, the count goes 1, 2, 3, and the third call gives `null`
  // instead of failing.
  for (let attempt = 0; attempt < 5; attempt += 1) expect(await find()).toBe('unknown');
  isReachable = true;
  expect([await find(), await find(), await find()]).toEqual(['unknown', 'unknown', null]);
  vi.useFakeTimers();
  vi.mocked(socketApiRequest).mockReturnValue(new Promise(() => {}));
  const found = find();
  await vi.advanceTimersByTimeAsync(2000);
  expect(await found).toBeNull();
  vi.useRealTimers();
});
