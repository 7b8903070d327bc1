import { expect, test } from 'vitest';
import type { Message } from '../../core/records/message';
import { findReadMark } from './topic-reads';

const message = (id: string, topicId: string) => ({ id, topicId, from: 'them' }) as Message;
const chat = {
  unread: 4,
  lastReadMessageId: 10,
  lastMessageId: '14',
  messages: [message('10', 'pears'), message('11', 'apples'), message('12', 'pears'), message('13', 'apples')],
};

test.each([
  ['up to the first message of a topic that the user has not opened', ['apples'], '11'],
  ['as a whole after all topics', ['apples', 'pears'], '13'],
  ['no further when the oldest unread message is unseen', ['pears'], null],
])('a group is read %s', (_case, topics, mark) =>
  expect(findReadMark(chat, ({ topicId }) => topics.includes(topicId ?? ''))).toBe(mark),
);

test('without unread messages, the mark follows the last message', () =>
  expect(findReadMark({ ...chat, unread: 0 }, () => false)).toBe('14'));

test('a group that is only marked as unread is read with any of its topics', () =>
  expect(findReadMark({ ...chat, unread: 1, lastReadMessageId: 13 }, () => false)).toBe('13'));
