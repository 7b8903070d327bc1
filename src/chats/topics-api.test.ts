import { expect, it, vi } from 'vitest';
import { ApiError } from '../core/api/api-errors';
import { socketApiRequest } from '../core/api/socket-request';
import { findTopicFor, loadTopics, noteTopics } from './topics-api';

vi.mock('../core/api/socket-request', () => ({ socketApiRequest: vi.fn() }));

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
