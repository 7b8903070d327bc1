/*
 * Exercises groups, channels and the personal chat list through a running test service, using
 * requests and the events that arrive at connected clients. Three clients are shared by the whole
 * file: one creates the chats, one is put into the groups, and one stays outside until a test lets
 * them in. Each test creates its own chat, but settings and received events of the clients outlive
 * a test. Event checks therefore often select by chat or message id, and changed settings are put
 * back.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { addUser, startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

let service: TestService;
let owner: TestClient;
let member: TestClient;
let guest: TestClient;

beforeAll(async () => {
  service = await startTestService();
  [owner, member, guest] = await Promise.all([service.join('owner'), service.join('member'), service.join('guest')]);
});
afterAll(() => service.close());

/**
 * `more` is spread last, so a test can replace the member list as well as add fields. By default
 * the group has two members, the owner and `member`.
 */
const createGroup = async (title: string, more: object = {}) =>
  (await owner.call('POST /chats/group', { title, memberIds: [member.userId], ...more })).chat.id;

/**
 * Compares the status alone, so the wording of an error can change without breaking the tests.
 */
const refused = (status: number) => expect.objectContaining({ status });

describe('a group', () => {
  it('sends each member their own record of the chat', async () => {
    const chatId = await createGroup('Поход');
    const { chat } = await member.event('chat:upsert', (event) => event.chat.id === chatId);
    expect(chat).toMatchObject({
      title: 'Поход',
      isMember: true,
      myRole: 'member',
      memberCount: 2,
      visibility: 'private',
    });
    // The two refusals differ: reading a closed group answers as if it did not exist, while
    // joining it says that access is forbidden.
    await expect(guest.call(`GET /chats/${chatId}`)).rejects.toEqual(refused(404));
    await expect(guest.call(`POST /chats/${chatId}/join`)).rejects.toEqual(refused(403));
  });

  it('is managed by the owner and admins', async () => {
    const chatId = await createGroup('Дача');
    // These run while `member` has the plain role. Each must be refused, or the later steps would
    // find a changed or deleted group.
    for (const [request, body] of [
      [`PATCH /chats/${chatId}`, { title: 'Моя дача' }],
      [`POST /chats/${chatId}/members`, { memberIds: [guest.userId] }],
      [`PATCH /chats/${chatId}/members/${member.userId}`, { role: 'admin' }],
      [`DELETE /chats/${chatId}/members/${owner.userId}`, {}],
      [`POST /chats/${chatId}/invites`, {}],
      [`POST /chats/${chatId}/topics`, { title: 'Огород' }],
      [`POST /chats/${chatId}/statuses`, { title: 'Полито' }],
      [`DELETE /chats/${chatId}/messages`, {}],
      [`DELETE /chats/${chatId}`, {}],
    ] as const) {
      // The request is also passed as the message of the assertion, so a failure names the entry
      // of the list that caused it.
      await expect(member.call(request, body), request).rejects.toEqual(refused(403));
    }
    await owner.call(`PATCH /chats/${chatId}/members/${member.userId}`, { role: 'admin' });
    await member.call(`POST /chats/${chatId}/members`, { memberIds: [guest.userId] });
    await guest.event('chat:upsert', ({ chat }) => chat.id === chatId);
    // An admin may add and remove ordinary members, but the owner stays out of reach.
    await expect(member.call(`DELETE /chats/${chatId}/members/${owner.userId}`)).rejects.toEqual(refused(403));
    await member.call(`DELETE /chats/${chatId}/members/${guest.userId}`);
    expect(await guest.event('chat:delete')).toEqual({ chatId });
    expect((await guest.call('GET /chats')).chats.map((chat) => chat.id)).not.toContain(chatId);
  });

  it('tells a member about a changed role, even at the end of a long list', async () => {
    // With the owner this makes six members, and `member` is the last one added. The record lists
    // only four of them, so the check below proves that the recipient is included in the shortened
    // list.
    const others = ['one', 'two', 'three', 'four'].map((login) => addUser(service.service, login));
    const chatId = await createGroup('Хор', { memberIds: [...others, member.userId] });
    await owner.call(`PATCH /chats/${chatId}/members/${member.userId}`, { role: 'admin' });
    // Creating the group already sent a record with the role `member`. The predicate skips that
    // one and waits for the promotion.
    const isPromotion = ({ chat }: { chat: { id: number; myRole?: string } }) =>
      chat.id === chatId && chat.myRole === 'admin';
    const { chat } = await member.event('chat:upsert', isPromotion);
    expect(chat.members).toHaveLength(4);
    expect(chat.members).toContainEqual(expect.objectContaining({ id: member.userId, role: 'admin' }));
  });

  it('shows everything again that a former admin had hidden', async () => {
    const chatId = await createGroup('Бывший');
    for (const title of ['Кухня', 'Крыша'])
      await owner.call(`POST /chats/${chatId}/topics`, { title, color: '#00A500' });
    const topicsOf = async () =>
      (await member.call(`GET /chats/${chatId}/topics`)) as unknown as { topics: { id: number }[] };
    const [kitchen] = (await topicsOf()).topics;
    // The expected state after losing the role: neither the setting for all topics nor the one for
    // a single topic may remain.
    const all = { allHidden: false, topics: [{ hidden: false }, { hidden: false }] };
    const path = `/chats/${chatId}/members/${member.userId}`;
    // Two ways to stop being an admin: being demoted, or leaving and being added again as a plain
    // member.
    const endings = [
      () => owner.call(`PATCH ${path}`, { role: 'member' }),
      async () => {
        await member.call(`DELETE ${path}`);
        await owner.call(`POST /chats/${chatId}/members`, { memberIds: [member.userId] });
      },
    ];
    for (const end of endings) {
      // Needed in both rounds, because each ending leaves `member` without the admin role.
      await owner.call(`PATCH ${path}`, { role: 'admin' });
      // Sets both kinds of hiding, the one for the whole chat and the one for a single topic, so
      // that each has to be reset.
      for (const id of ['all', kitchen?.id])
        await member.call(`PATCH /chats/${chatId}/topics/${String(id)}/visibility`, { hidden: true });
      // Confirms that hiding took effect. Without this, the check after the ending would also pass
      // if nothing had ever been hidden.
      expect(await topicsOf()).toMatchObject({ allHidden: true });
      await end();
      expect(await topicsOf()).toMatchObject(all);
    }
  });

  it('does not add users who do not want this', async () => {
    await guest.fetch('PUT /privacy', { invite: 'friends' });
    const chatId = await createGroup('Незваные');
    await expect(owner.call(`POST /chats/${chatId}/members`, { memberIds: [guest.userId] })).rejects.toEqual(
      refused(403),
    );
    // The guest is shared with the other tests, so the default behaviour for invitations is
    // restored here.
    await guest.fetch('PUT /privacy', { invite: 'everyone' });
  });

  it('opens by an invite link until it is revoked', async () => {
    const chatId = await createGroup('По ссылке');
    const { invite } = (await owner.call(`POST /chats/${chatId}/invites`)) as unknown as {
      invite: { id: number; token: string; url: string };
    };
    expect(invite.url).toBe(`${service.url}/invite/${invite.token}`);
    // A plain fetch without a session: the preview must work for people who have not signed in. It
    // counts two members, because the guest has not joined yet.
    const preview = await fetch(`${service.url}/v2/chat/invites/${invite.token}`);
    expect(await preview.json()).toEqual({ invite: { name: 'По ссылке', type: 'group', memberCount: 2, chatId } });
    expect((await guest.call(`POST /invites/${invite.token}/join`)).chat).toEqual({ id: chatId });
    await owner.call(`DELETE /chats/${chatId}/invites/${invite.id}`);
    // A revoked invite stays in the list with its use count, although its link now answers 404.
    expect((await owner.call(`GET /chats/${chatId}/invites`)).invites).toMatchObject([{ usesCount: 1 }]);
    await expect(guest.call(`POST /invites/${invite.token}/join`)).rejects.toEqual(refused(404));
  });

  it('has topics and statuses for its messages', async () => {
    const chatId = await createGroup('Ремонт');
    const { topic } = (await owner.call(`POST /chats/${chatId}/topics`, { title: 'Кухня', color: '#00A500' })) as {
      topic?: { id: number };
    };
    const inTopic = { body: 'Плитка приехала', clientId: 'pending-t', topicId: topic?.id };
    const { message } = await member.call(`POST /chats/${chatId}/messages`, inTopic);
    await member.call(`POST /chats/${chatId}/messages`, { body: 'Без темы', clientId: 'pending-u' });
    const page = await owner.call(`GET /chats/${chatId}/messages?topicId=${topic?.id}`);
    // The message without a topic was sent to the same chat and must be missing from the filtered
    // page.
    expect(page.messages.map((one) => one.body)).toEqual(['Плитка приехала']);

    const hide = (id: unknown) =>
      member.call(`PATCH /chats/${chatId}/topics/${String(id)}/visibility`, { hidden: true });
    // Hiding everything sets a flag of its own and leaves the topic's `hidden` at false, so the
    // two settings are independent.
    expect(await hide('all')).toMatchObject({ allHidden: true, topics: [{ hidden: false }] });
    await expect(hide(topic?.id)).rejects.toEqual(refused(400));
    const copy = { targetChatId: chatId, messageIds: [message.id] };
    // A copy forwarded within the same chat keeps the topic of its source. It therefore has to
    // disappear together with the topic at the end of the test.
    expect((await member.call('POST /messages/forward', copy)).messages).toMatchObject([{ topicId: topic?.id }]);

    const { status } = await owner.call(`POST /chats/${chatId}/statuses`, { title: 'Готово', color: '#00A500' });
    const statusId = (status as { id: number }).id;
    await member.call(`POST /messages/${message.id}/statuses/${statusId}`, { active: true });
    const edited = await owner.event('message:edit', (event) => event.message.id === message.id);
    expect(edited.message.messageStatuses).toMatchObject([{ title: 'Готово', count: 1, userIds: [member.userId] }]);
    await owner.call(`DELETE /chats/${chatId}/statuses/${statusId}`);
    expect(await member.event('message-status-removed')).toEqual({ chatId, statusId });

    await owner.call(`DELETE /chats/${chatId}/topics/${topic?.id}`);
    expect(await member.event('chat-topic-deleted')).toEqual({ chatId, topicId: topic?.id });
    // Deleting the topic removed its message and the forwarded copy. The system message about the
    // creation and the message without a topic remain.
    expect((await owner.call(`GET /chats/${chatId}/messages`)).messages.map((one) => one.body)).toEqual([
      'Группа создана',
      'Без темы',
    ]);
  });

  it('counts one vote in final polls, allows changes in others, and hides the names in anonymous polls', async () => {
    const chatId = await createGroup('Голосуем');
    const ask = async (more: object) => {
      const poll = { question: 'Куда едем?', options: ['Озеро', 'Лес', 'Море'], ...more };
      return (await owner.call(`POST /chats/${chatId}/polls`, poll)).message.poll?.id;
    };
    // Option ids count from 1 in the order of the options, so [1, 3] means "Озеро" and "Море". The
    // result is the voter's own choice after the vote.
    const vote = async (pollId: unknown, optionIds: number[]) => {
      const { poll } = await member.call(`POST /polls/${String(pollId)}/votes`, { optionIds });
      return (poll as { myOptionIds: number[] }).myOptionIds;
    };
    const single = await ask({ anonymous: true });
    expect(await vote(single, [1])).toEqual([1]);
    expect(await vote(single, [2])).toEqual([2]);
    // In a poll with one choice, another option replaces the earlier vote, and sending the same
    // option again withdraws it. The choice goes from [1] to [2] to [].
    expect(await vote(single, [2])).toEqual([]);
    // This update comes from the first vote, when option 1 had one vote. `myOptionIds` is empty
    // because it describes the receiving owner, who has not voted.
    expect(await owner.event('poll:update')).toMatchObject({
      poll: { options: [{ votes: 1 }, {}, {}], myOptionIds: [] },
    });
    // Anonymous means that even the author of the poll can't list the voters.
    await expect(owner.call(`GET /polls/${single}/voters`)).rejects.toEqual(refused(403));

    const final = await ask({ multiple: true, allowRevote: false, anonymous: false });
    expect(await vote(final, [1, 3])).toEqual([1, 3]);
    // With `allowRevote: false` the first answer is final, and a second one is a conflict, not a
    // missing permission.
    await expect(vote(final, [2])).rejects.toEqual(refused(409));
    const { options } = await owner.call(`GET /polls/${final}/voters`);
    expect(options).toMatchObject([{ voters: [{ name: 'Member' }] }, { voters: [] }, { voters: [{}] }]);
    await expect(guest.call(`GET /polls/${final}/voters`)).rejects.toEqual(refused(404));
  });

  it('shows strangers only the result of its polls, until the author shows them the poll', async () => {
    const chatId = await createGroup('Дом 7');
    const poll = { question: 'Ставим шлагбаум?', options: ['Да', 'Нет'], anonymous: false };
    const { message } = await owner.call(`POST /chats/${chatId}/polls`, poll);
    const path = `/polls/${message.poll?.id}`;
    // Forwards the poll into a private chat with the guest and returns it as the guest sees it,
    // since the same poll can look different to each reader.
    const forward = async (client: TestClient) => {
      const { chat } = await client.call('POST /chats/private', { userId: guest.userId });
      await client.call('POST /messages/forward', { targetChatId: chat.id, messageIds: [message.id] });
      return (await guest.call(`GET /chats/${chat.id}/messages`)).messages.at(-1)?.poll;
    };
    // `member` did not write the poll, so the guest gets it as closed, and both voting and listing
    // the voters are refused.
    expect((await forward(member))?.closedAt).toBeTruthy();
    await expect(guest.call(`POST ${path}/votes`, { optionIds: [1] })).rejects.toEqual(refused(403));
    await expect(guest.call(`GET ${path}/voters`)).rejects.toEqual(refused(403));
    // A vote inside the group. It shows up in the next copy as `votes: 1` for the second option.
    await member.call(`POST ${path}/votes`, { optionIds: [2] });

    // Forwarding by the author opens the same poll to the guest: it is not closed, and it carries
    // the votes from the group.
    expect(await forward(owner)).toMatchObject({ closedAt: null, options: [{ votes: 0 }, { votes: 1 }] });
    await guest.call(`POST ${path}/votes`, { optionIds: [1] });
    // The guest finds their own name under the first option. The empty object leaves the second
    // one unchecked.
    expect((await guest.call(`GET ${path}/voters`)).options).toMatchObject([{ voters: [{ name: 'Guest' }] }, {}]);
  });
});

describe('a channel', () => {
  it('can be read by everybody, but only few can post; everybody can comment', async () => {
    const channel = { title: 'Вести города', description: 'Коротко о главном', login: 'vesti' };
    const chatId = (await owner.call('POST /chats/channel', channel)).chat.id;
    const { message: post } = await owner.call(`POST /chats/${chatId}/messages`, {
      body: 'Мост открыт',
      clientId: 'p-1',
    });

    // Read without a session through the login of the channel, hence `viewerAuthenticated: false`.
    // The member count is 1, as only the owner has joined.
    const visitor = await fetch(`${service.url}/api/chat/public/chats/vesti/messages`);
    expect(await visitor.json()).toMatchObject({
      chat: { isMember: false, viewerAuthenticated: false, memberCount: 1 },
      messages: [{ system: true }, { body: 'Мост открыт', senderChannel: { name: 'Вести города' } }],
    });
    // The login was created as "vesti". The leading @ and the capital letter must not prevent the
    // match.
    expect((await guest.call('GET /handles/@Vesti')).resolved).toMatchObject({
      kind: 'channel',
      chatId,
      isMember: false,
    });

    expect((await guest.call(`GET /chats/${chatId}`)).chat).toMatchObject({
      isMember: false,
      memberCount: 1,
      members: [],
    });
    const write = (body: object) => guest.call(`POST /chats/${chatId}/messages`, body);
    await expect(write({ body: 'Пустите', clientId: 'p-0' })).rejects.toEqual(refused(403));
    // Commenting needs no membership: the guest has not joined yet and can still answer the post,
    // though not publish one.
    const early = await write({ body: 'Проходил мимо', clientId: 'p-00', parentMessageId: post.id });
    expect(early).toEqual({ message: expect.objectContaining({ parentMessageId: post.id }) });
    // Removes this comment again, so that the next one is counted as the first.
    await guest.call(`DELETE /messages/${early.message.id}?scope=all`);
    const { chat } = await guest.call('POST /chats/vesti/join');
    // Older posts do not count as unread for somebody who has just joined.
    expect(chat).toMatchObject({ id: chatId, isMember: true, memberCount: 2, unreadCount: 0 });
    await expect(write({ body: 'И я хочу', clientId: 'p-2' })).rejects.toEqual(refused(403));
    // An explicit null for the parent counts as a post of its own, so it can't be used to get
    // around the rule for comments.
    await expect(write({ body: 'И я', clientId: 'p-2', parentMessageId: null })).rejects.toEqual(refused(403));
    const comment = await write({ body: 'Наконец-то!', clientId: 'p-3', parentMessageId: post.id });
    const heard = await owner.event('message:new', (event) => event.message.id === comment.message.id);
    expect(heard.message).toMatchObject({
      parentMessageId: post.id,
      parentCommentCount: 1,
      sender: { login: 'guest' },
    });
    expect(await guest.call(`GET /messages/${post.id}/comments`)).toMatchObject({ commentCount: 1, prevCursor: null });
    const { message: answer } = await owner.call(`POST /chats/${chatId}/messages`, {
      body: 'Ждали все',
      clientId: 'p-5',
      parentMessageId: post.id,
    });
    const { message: seen } = await guest.event('message:new', (event) => event.message.id === answer.id);
    expect(seen).toMatchObject({ senderChannel: { name: 'Вести города' } });
    // The owner's comment appears under the name of the channel. The personal sender must be
    // absent, or readers would learn who runs it.
    expect(seen).not.toHaveProperty('sender');
    const { message: reply } = await write({
      body: 'И мы',
      clientId: 'p-6',
      parentMessageId: post.id,
      replyToId: answer.id,
    });
    expect(reply.replyPreview).toMatchObject({ body: 'Ждали все', senderChannel: { name: 'Вести города' } });
    // Both are deleted so that only the guest's comment remains. The check below then expects a
    // count of 1, and a page with the post but without its comments.
    for (const { id } of [reply, answer]) await owner.call(`DELETE /messages/${id}?scope=all`);
    expect((await owner.call(`GET /chats/${chatId}/messages`)).messages).toMatchObject([
      { system: true },
      { commentCount: 1 },
    ]);

    expect(await guest.fetch(`POST /channels/${chatId}/views`, { messageIds: [post.id] })).toMatchObject({
      status: 200,
    });
    // The same view is reported twice on purpose. The statistics must still show one view for this
    // reader.
    await guest.fetch(`POST /channels/${chatId}/views`, { messageIds: [post.id] });
    await guest.call(`POST /chats/${chatId}/read`, { messageId: post.id });
    const statistics = `/channels/${chatId}/statistics`;
    expect((await owner.call(`GET ${statistics}/posts?days=7`)).items).toMatchObject([{ views: 1, readReach: 1 }]);
    const audience = await owner.call(`GET ${statistics}/posts/${post.id}/audience?kind=views`);
    expect(audience.items).toMatchObject([{ login: 'guest', openedInFeed: false }]);
    await expect(guest.call(`GET ${statistics}`)).rejects.toEqual(refused(403));

    await owner.call(`POST /users/${guest.userId}/block`, { blocked: true });
    await expect(write({ body: 'Врут', clientId: 'p-7', parentMessageId: post.id })).rejects.toEqual(refused(403));
    // Blocking also stops edits of existing comments, which could otherwise carry new text past
    // the block.
    const rewrite = guest.call(`PATCH /messages/${comment.message.id}`, { body: 'Врут' });
    await expect(rewrite).rejects.toEqual(refused(403));
    // Lifted before comments are switched off, so that the next refusal can't be caused by the
    // block.
    await owner.call(`POST /users/${guest.userId}/block`, { blocked: false });

    await owner.call(`PATCH /channels/${chatId}/comments`, { enabled: false });
    await expect(write({ body: 'Ещё', clientId: 'p-4', parentMessageId: post.id })).rejects.toEqual(refused(403));
    await guest.call(`DELETE /chats/${chatId}/members/${guest.userId}`);
    expect((await owner.call(`GET ${statistics}/members?days=0`)).items).toMatchObject([{ status: 'left' }, {}]);
  });
});

describe("the user's own list", () => {
  it('is the same on all devices of the user, and hidden from others', async () => {
    const chatId = await createGroup('Список');
    // A second connection of the owner. Changes made through the first one have to arrive here.
    const phone = await service.connect(owner.userId);
    await owner.call(`PUT /chats/${chatId}/draft`, { text: 'Не забыть ' });
    expect(await phone.event('chat:draft')).toEqual({ chatId, draft: 'Не забыть ' });
    await owner.call(`PATCH /chats/${chatId}`, { pinned: true });
    expect((await phone.event('chat:upsert')).chat).toMatchObject({ pinned: true, draft: 'Не забыть ' });
    await owner.call('POST /chats/bulk', { chatIds: [chatId], action: 'archive' });
    expect(await phone.event('chat:bulk')).toMatchObject({ action: 'archive', updatedChatIds: [chatId] });
    await owner.call('POST /folders', { name: 'Дом' });
    expect((await phone.event('folders:update')).folders).toMatchObject([{ name: 'Дом' }]);
    // Neither the connection that made the change nor another member of the group may receive
    // these events.
    for (const name of ['chat:draft', 'chat:bulk', 'folders:update']) {
      expect(await owner.heard(name)).toEqual([]);
      expect(await member.heard(name)).toEqual([]);
    }
    await member.call(`POST /chats/${chatId}/messages`, { body: 'Вернись', clientId: 'l-1' });
    // A new message brings an archived chat back. The predicate accepts the chat id in either
    // place of the event.
    expect(
      (await owner.event('message:new', (event) => event.chatId === chatId || event.chat.id === chatId)).chat.archived,
    ).toBe(false);
  });

  it('is told when a mute has ended', async () => {
    const chatId = await createGroup('Тише');
    // The mute ends two seconds from now. This leaves time to read `muted: true` before the
    // service announces the end by itself.
    const value = new Date(Date.now() + 2000).toISOString();
    await member.call('POST /chats/bulk', { chatIds: [chatId], action: 'mute', value });
    expect((await member.call(`GET /chats/${chatId}`)).chat.muted).toBe(true);
    expect(await member.event('chat:bulk')).toMatchObject({ action: 'unmute', updatedChatIds: [chatId] });
  });

  it('shows typing users only to the others', async () => {
    const chatId = await createGroup('Пишем');
    // The guest is not in this group. Their signal is sent first, and the last check shows that it
    // never reached the owner.
    guest.socket.emit('typing:start', { chatId });
    member.socket.emit('typing:start', { chatId, action: 'recording_voice' });
    expect(await owner.event('typing:start')).toEqual({ chatId, userId: member.userId, action: 'recording_voice' });
    expect(await member.heard('typing:start')).toEqual([]);
    expect(await owner.heard('typing:start')).toEqual([]);
  });
});
