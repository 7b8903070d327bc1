import type { CoreClient } from '../support/core-client.ts';
import { expect, test } from '../support/core-client.ts';

/** Sends one message after the other, as fast as a person could type. */
const write = (client: CoreClient, chatId: string, texts: string[]) =>
  client.page.evaluate(
    async ([id, messages]) => {
      const { sendConversationMessage } = await import('/src/composer/sending/send-conversation-message.ts' as string);
      const sends: Promise<boolean>[] = [];
      for (const text of messages) {
        sends.push(sendConversationMessage(id, { text }));
        await new Promise((resolve) => setTimeout(resolve, 40));
      }
      return Promise.all(sends);
    },
    [chatId, texts] as const,
  );

/** A group of two people that no other test uses. */
async function openGroup(owner: CoreClient, member: CoreClient, title: string): Promise<string> {
  const memberId = await member.call<string>('stores/signed-in-user', 'getSignedInUserId');
  const { chat } = await owner.call<{ chat: { id: string } }>('api/new-chats-api', 'createGroupChat', title, [
    memberId,
  ]);
  const { id } = chat;
  await owner.call('realtime/chat-list-loader', 'refreshChatsHttp');
  await expect.poll(() => member.chat(id)).toBeDefined();
  return id;
}

test('200 messages arrive once each and in order, although the connection keeps breaking', async ({
  openCoreAs,
  service,
}) => {
  test.slow();
  const [anna, igor] = await Promise.all([openCoreAs('anna'), openCoreAs('igor')]);
  const chatId = await openGroup(anna, igor, 'Перебои');
  const texts = Array.from({ length: 200 }, (_, index) => `Сообщение ${index + 1}`);

  // Loads the code for sending before the connection breaks.
  await write(anna, chatId, []);
  let isWriting = true;
  const breakConnection = async () => {
    while (isWriting) {
      await service.dropSockets();
      await service.disturb({ method: 'POST', path: '/messages$', via: 'http', drop: true });
      await anna.page.context().setOffline(true);
      await anna.page.waitForTimeout(400);
      await anna.page.context().setOffline(false);
      await anna.page.waitForTimeout(3000);
    }
  };
  const breaking = breakConnection();
  await write(anna, chatId, texts);
  isWriting = false;
  await breaking;

  expect(await anna.texts(chatId)).toEqual(texts);
  const { messages } = await service.as('igor', `GET /chats/${chatId}/messages?limit=1000`);
  expect((messages as { body?: string }[]).flatMap(({ body }) => body ?? []).slice(-texts.length)).toEqual(texts);
  // After a long break, a closed chat keeps only its newest page. A new connection reads it, but not twice within 12 s.
  await expect(async () => {
    await service.dropSockets('igor');
    await expect.poll(async () => (await igor.texts(chatId)).slice(-50), { timeout: 5000 }).toEqual(texts.slice(-50));
  }).toPass();
});
