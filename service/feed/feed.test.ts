/*
 * Checks stories, the channel feed and the availability list through a test service with three
 * signed-in users. Requests go through the clients, while friendships, channels, posts and expiry
 * times are set directly in the rows, where a test needs an exact state. All tests share one
 * service and run in order, so what an earlier test leaves behind counts for the next: the second
 * one expects that anna has no visible stories.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { createChat } from '../chats/create-chat.ts';
import { storeMessage } from '../messages/store-message.ts';
import { askFriend } from '../people/friendships.ts';
import { addUser, startTestService, type TestClient, type TestService } from '../testing/test-service.ts';
import { stories } from './stories.ts';

let service: TestService;
let anna: TestClient;
let igor: TestClient;
let vera: TestClient;

beforeAll(async () => {
  service = await startTestService();
  [anna, igor, vera] = await Promise.all([service.join('anna'), service.join('igor'), service.join('vera')]);
});
afterAll(() => service.close());

const textStory = (caption: string, visibility: string) => ({
  items: [{ kind: 'text', caption, mediaUrl: null }],
  visibility,
});

/**
 * Returns what this user may see, which is how the tests check visibility.
 */
async function storiesSeenBy(client: TestClient) {
  const { data } = await client.fetch('GET /stories');
  return data.stories as { id: string; caption: string; seen: boolean; mine: boolean }[];
}

it('shows stories for a day, to friends or to everybody the author has written with', async () => {
  const rows = service.service;
  // A request in one direction is not a friendship yet, so igor still sees nothing.
  askFriend(rows, anna.userId, igor.userId);
  await anna.fetch('POST /stories', textStory('Только друзьям', 'friends'));
  expect(await storiesSeenBy(igor)).toEqual([]);
  askFriend(rows, igor.userId, anna.userId);
  const { chat } = await anna.call('POST /chats/private', { userId: vera.userId });
  await anna.fetch('POST /stories', textStory('Всем', 'public'));
  // The private chat exists, but it is empty. Only the message sent below opens the public story
  // to vera.
  expect(await storiesSeenBy(vera)).toEqual([]);
  await anna.call(`POST /chats/${chat.id}/messages`, { clientId: 'pending-1', body: 'Привет' });
  expect(await storiesSeenBy(vera)).toMatchObject([{ caption: 'Всем', mine: false }]);
  const [forFriends] = await storiesSeenBy(igor);
  expect(forFriends).toMatchObject({ caption: 'Только друзьям', seen: false });

  await igor.fetch(`POST /stories/${forFriends?.id}/view`);
  // The list has exactly one entry. Being a friend does not show igor the public story, as he and
  // anna have not written to each other.
  expect(await storiesSeenBy(igor)).toMatchObject([{ seen: true }]);
  // The two refusals differ: vera can't see the story, so for her it does not exist, while igor
  // can see it but is not its author.
  expect((await vera.fetch(`POST /stories/${forFriends?.id}/view`)).status).toBe(404);
  expect((await igor.fetch(`DELETE /stories/${forFriends?.id}`)).status).toBe(403);
  await anna.fetch(`DELETE /stories/${forFriends?.id}`);
  expect(await storiesSeenBy(igor)).toEqual([]);

  // Moves the end of each story into the past instead of waiting a day. Even the author no longer
  // gets them.
  for (const story of stories(rows).values()) story.expiresAt = new Date(Date.now() - 1).toISOString();
  expect(await storiesSeenBy(anna)).toEqual([]);
});

it("accepts a publication completely or not at all, and only with the user's own files", async () => {
  const foreign = { kind: 'photo', caption: '', mediaUrl: 'https://elsewhere.example/photo.jpg' };
  // The valid story comes first, so the empty list at the end proves that it was not kept when the
  // second one was refused.
  const items = [{ kind: 'text', caption: 'Первая' }, foreign];
  expect((await anna.fetch('POST /stories', { items, visibility: 'friends' })).status).toBe(400);
  expect((await anna.fetch('POST /stories', { items: [], visibility: 'friends' })).status).toBe(400);
  expect(await storiesSeenBy(anna)).toEqual([]);
});

it('pages through the feed in every mode without gaps, and leaves out hidden posts', async () => {
  const rows = service.service;
  // The owner vera counts as a member too: 5 readers make a channel of 6, and 1 reader makes one
  // of 2.
  const addChannel = (title: string, visibility: 'public' | 'private', readers: number) => {
    // The title in the login keeps the readers of different channels apart.
    const members = Array.from({ length: readers }, (_, index) => ({ userId: addUser(rows, `${title}${index}`) }));
    return createChat(rows, { type: 'channel', title, visibility, members: [{ userId: vera.userId }, ...members] });
  };
  const [large, small, closed] = [
    addChannel('Город', 'public', 5),
    addChannel('Птицы', 'public', 1),
    addChannel('Тайна', 'private', 5),
  ];
  const post = (chatId: number, body: string, hoursAgo: number) => {
    const createdAt = new Date(Date.now() - hoursAgo * 3600_000).toISOString();
    return storeMessage(rows, { chatId, body, createdAt, senderId: vera.userId, asChannel: true });
  };
  // Belongs to the private channel, so it must not turn up in any of the lists below, although it
  // is among the newest.
  post(closed.id, 'Не для всех', 1);
  const old = post(large.id, 'Старая новость', 60);
  // The only post with views, which is what the popular order and minReach depend on.
  old.views = { [igor.userId]: old.createdAt, [vera.userId]: old.createdAt };
  const heron = post(small.id, 'Серая цапля', 50);
  post(large.id, 'Новость', 2);
  post(small.id, 'Свежая птица', 1);

  const read = async (query: string) => {
    const bodies: string[] = [];
    let cursor: unknown = '';
    while (cursor !== null) {
      // A limit of 1 puts a page boundary after every post, so a gap or a repeat between pages
      // would show up in the list.
      const { data } = await anna.fetch(`GET /feed?limit=1&cursor=${cursor}&${query}`);
      bodies.push(...(data.posts as { body: string }[]).map(({ body }) => body));
      expect(data.hasMore).toBe(data.nextCursor !== null);
      cursor = data.nextCursor;
    }
    return bodies;
  };
  const newestFirst = ['Свежая птица', 'Новость', 'Серая цапля', 'Старая новость'];
  expect(await read('mode=recent')).toEqual(newestFirst);
  // The viewed post leads in spite of its 60 hours, and the posts without views follow from new to
  // old.
  expect(await read('mode=popular')).toEqual(['Старая новость', 'Свежая птица', 'Новость', 'Серая цапля']);
  // Empty because anna is in none of these channels.
  expect(await read('mode=following')).toEqual([]);
  // The posts from 1 and 2 hours ago remain, those from 50 and 60 hours ago drop out.
  expect(await read('mode=recent&period=day')).toEqual(newestFirst.slice(0, 2));
  // Six members and two views pass both limits. The other public channel has just two members.
  expect(await read('mode=recent&minSubscribers=4&minReach=1')).toEqual(['Старая новость']);

  const [{ status }, kept] = [
    await anna.fetch('PUT /feed/interests', { topics: ['не тема'], demographicsEnabled: true }),
    await anna.fetch('PUT /feed/interests', { topics: ['цапля'], demographicsEnabled: false }),
  ];
  // The unknown topic is refused, and the valid choice comes back as it was sent.
  expect([status, kept.data]).toEqual([400, { topics: ['цапля'], demographicsEnabled: false }]);
  // The chosen topic lifts the heron above newer posts.
  expect((await read('mode=forYou'))[0]).toBe('Серая цапля');

  // Opening a post makes it read, which removes it from the unread list only. Hiding it below
  // removes it from the normal feed as well.
  await anna.fetch(`POST /feed/channel/${heron.id}/open`);
  expect(await read('mode=recent&unreadOnly=true')).not.toContain('Серая цапля');
  await anna.fetch(`POST /feed/channel/${heron.id}/hide`);
  expect(await read('mode=recent')).toEqual(newestFirst.filter((body) => body !== 'Серая цапля'));
});

it('tells for each service whether it answers, and calls no other address', async () => {
  const { data } = await anna.fetch('GET /availability/services');
  const { id } = (data.services as { id: string }[])[0] ?? {};
  const checked = await anna.fetch(`GET /availability/${id}`);
  expect(checked.data.service).toMatchObject({ id: 'api', ok: true, status: 200 });
  // An encoded address in place of an id is answered with 404, like any unknown service.
  expect((await anna.fetch('GET /availability/http%3A%2F%2F127.0.0.1')).status).toBe(404);
});
