/*
 * Checks that `createGroupChat` names the people left out only when the reply lists the whole
 * group.
 */
import { expect, test, vi } from 'vitest';
import { createGroupChat } from './new-chats-api';
import { socketApiRequest } from './socket-request';

vi.mock('./socket-request', () => ({ socketApiRequest: vi.fn() }));

const members = [{ id: 1 }, { id: 2 }];

// Members 1 and 2 come back after 2 and 3 were asked for, so 3 is missing. With a `memberCount` of
// 3, the two listed are only a part, and nobody is reported.
test.each([
  ['all members', { members, memberCount: 2 }, ['3']],
  ['members, but not their number', { members }, ['3']],
  ['some of the members', { members, memberCount: 3 }, []],
  ['no members', {}, []],
])('an answer with %s tells who could not be added', async (_what, fields, missingIds) => {
  vi.mocked(socketApiRequest).mockResolvedValue({ chat: { id: 7, type: 'group', ...fields } });
  expect(await createGroupChat('Хор', ['2', '3'])).toMatchObject({ chat: { id: '7' }, missingIds });
});
