/*
 * Checks how replies of the profile service are turned into friendships and friend lists. One
 * mocked profileRequest stands in for the service, so each test sets the reply or the failure,
 * calls the code, and then looks at the result and at the last request sent. The mock is shared
 * and is reset before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * vi.mock is hoisted above ordinary declarations, so the mock it uses has to be created inside
 * vi.hoisted.
 */
const profileRequest = vi.hoisted(() => vi.fn<(method: string, path: string, body?: unknown) => Promise<unknown>>());
vi.mock('../../core/api/service-client', () => ({ profileRequest }));

const { friendsApi, normalizeFriendRelation } = await import('./friends-api');

beforeEach(() => {
  // Also drops the lasting rejection that the last test sets, which would otherwise answer later
  // requests.
  profileRequest.mockReset();
});

test.each([
  [{ status: 'rejected' }, { status: 'none', relation: null }],
  ['nonsense', { status: 'none', relation: null }],
  [
    { friendship: { status: 'pending', initiated_by_me: true, since: 5 } },
    {
      status: 'pending',
      relation: { status: 'pending', initiated_by_me: true, since: 5, initiatedByMe: true },
    },
  ],
  [
    { status: 'accepted', id: 7 },
    { status: 'accepted', relation: { status: 'accepted', id: 7, initiatedByMe: false } },
  ],
  [
    { status: 'pending', outgoing: true, relation: { id: 7 } },
    { status: 'pending', relation: { id: 7, status: 'pending', initiatedByMe: true } },
  ],
])('%j is understood', (reply, relation) => {
  expect(normalizeFriendRelation(reply)).toEqual(relation);
});

test('an answer without a state counts as success', async () => {
  // An empty reply normalizes to "none", which the two actions replace with "pending" and
  // "accepted".
  profileRequest.mockResolvedValue({});
  expect(await friendsApi.addFriend('5')).toEqual({ status: 'pending' });
  expect(await friendsApi.acceptFriend('5')).toEqual({ status: 'accepted' });
  expect(profileRequest).toHaveBeenLastCalledWith('POST', '/friends/accept', { user_id: '5', userId: '5' });
  profileRequest.mockResolvedValue({ status: 'accepted' });
  expect(await friendsApi.addFriend('5')).toEqual({ status: 'accepted' });
  expect(await friendsApi.removeFriend('5')).toEqual({ status: 'none' });
});

test('the friends of a person are requested from every known address', async () => {
  const reply = { friends: [{ user: { id: 3, name: 'Вера', username: 'vera', avatar: '' } }] };
  // The two failures use up the first two addresses, so the reply comes from the third, the one
  // with the query string.
  profileRequest.mockRejectedValueOnce(new Error('1')).mockRejectedValueOnce(new Error('2'));
  profileRequest.mockResolvedValueOnce(reply);
  expect((await friendsApi.getFriends('a/b')).friends).toEqual([{ id: '3', name: 'Вера', username: 'vera' }]);
  expect(profileRequest).toHaveBeenLastCalledWith('GET', '/friends?userId=a%2Fb');

  // Now every address fails, and the error of the last attempt reaches the caller.
  profileRequest.mockRejectedValue(new Error('3'));
  await expect(friendsApi.getFriends('5')).rejects.toThrow('3');
});
