/*
 * Plays a deletion through two page loads: one page notes it with `keepDeletion`, and a later one
 * picks it up with `withdrawLeftMessages`. `openPage` imports the modules afresh each time, so the
 * second page knows of the deletion only through what outlives a module reset, such as the stubbed
 * local storage. The requests and the pause between attempts are mocked, so each test decides what
 * the service answers and when the next attempt starts.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { stubLocalStorage } from '../../platform/testing/memory-local-storage';

const line = vi.hoisted(() => ({ withdraw: vi.fn(), find: vi.fn(), returns: () => {} }));
vi.mock('./sending-api', () => ({ withdrawSentMessage: line.withdraw, findStoredMessage: line.find }));
vi.mock('./waiting-line', () => ({
  // Each pause hands its `resolve` to `line.returns`, so a test ends the latest pause by calling
  // it. Before the first pause this is a no-op.
  pauseUntilConnected: () => new Promise<void>((resolve) => (line.returns = resolve)),
}));

/**
 * The id has to be numeric, because `keepDeletion` notes nothing for other ids.
 */
const message = { id: '11', from: 'them', text: 'ой' } as Message;

async function openPage() {
  // Without the reset, the second call would get the same stores and modules as the first.
  vi.resetModules();
  const { useAuthStore } = await import('../../core/stores/auth-store');
  useAuthStore.setState({ user: { id: '1' } as never });
  const { messagesOf, useChatStore } = await import('../../core/stores/chat-store');
  useChatStore.setState({ chats: [{ id: '7', name: 'Чат', unread: 0, messages: [message] } as unknown as Chat] });
  const { ApiError } = await import('../../core/api/api-errors');
  const { useInAppToasts } = await import('../../ui/layers/in-app-toast');
  const news = () => useInAppToasts.getState().toasts.map(({ title, body }) => `${title}: ${body}`);
  return { ...(await import('./withdrawals')), ApiError, news, texts: () => messagesOf('7').map(({ text }) => text) };
}

beforeEach(() => {
  vi.stubGlobal('window', new EventTarget());
  stubLocalStorage();
  line.withdraw.mockReset();
});

test('when the service refuses the deletion of an earlier page, the message stays and the user hears of it', async () => {
  // This work never settles, so `keepDeletion` never reaches its `finally` and the note stays for
  // the next page.
  void (await openPage()).keepDeletion('7', [message], 'all', () => new Promise(() => {}));
  const { ApiError, withdrawLeftMessages, texts, news } = await openPage();
  // 503 is no refusal, so the deletion pauses and tries again. 403 is one, which ends it with the
  // toast.
  line.withdraw.mockRejectedValueOnce(new ApiError('', 503)).mockRejectedValueOnce(new ApiError('', 403));
  withdrawLeftMessages();
  await vi.waitFor(() => {
    // The pause starts only after the first rejection has been handled, so every poll calls this.
    // Extra calls do no harm.
    line.returns();
    expect(news()).toEqual(['Чат: Не удалось удалить сообщение']);
  });
  expect(texts()).toEqual(['ой']);
});

test.each([
  ['was sent', '12', ['Запланированные: Сообщение уже отправлено']],
  ['was deleted by the earlier page', null, []],
])('the user hears of a scheduled message that %s only if others have it', async (_, sentId, expected) => {
  const scheduled = { ...message, clientId: 'pending-1', scheduledAt: '2027-01-01T09:00:00Z' };
  void (await openPage()).keepDeletion('7', [scheduled], 'all', () => new Promise(() => {}));
  const { ApiError, withdrawLeftMessages, texts, news } = await openPage();
  // `deleteStored` accepts a 404 as done, so the lookup in `tellIfSent` decides whether a toast
  // appears.
  line.withdraw.mockRejectedValue(new ApiError('', 404));
  line.find.mockResolvedValue(sentId);
  withdrawLeftMessages();
  // The message is removed after `tellIfSent`, so the toasts are final once the list is empty.
  await vi.waitFor(() => expect(texts()).toEqual([]));
  expect(news()).toEqual(expected);
});

test('a page deletes nothing for an earlier one that has given up', async () => {
  let giveUp = () => {};
  const deletion = (await openPage()).keepDeletion(
    '7',
    [message],
    'all',
    () => new Promise((_, fail) => (giveUp = fail)),
  );
  const { ApiError, withdrawLeftMessages } = await openPage();
  line.withdraw.mockRejectedValue(new ApiError('', 503));
  withdrawLeftMessages();
  await vi.waitFor(() => expect(line.withdraw).toHaveBeenCalledOnce());
  giveUp();
  // Once this has settled, the first page has removed its note. Only then may the second page's
  // pause end, or it would still find the note and ask again.
  await deletion.catch(() => null);
  line.returns();
  // Leaves time for a second request, which would make the next check fail.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(line.withdraw).toHaveBeenCalledOnce();
});
