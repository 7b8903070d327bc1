/*
 * Checks which unsent messages survive a reload, a sign-out or a deletion elsewhere. Fresh module
 * instances play the part of a new page, while the map behind the database mock and the stubbed
 * local storage last through a test. Each test stores entries, disturbs a copy or a write, and
 * reads the list back. Stateful modules are imported after openPage, since earlier instances
 * belong to the former page.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { stubLocalStorage } from '../../platform/testing/memory-local-storage';
import { deleteOutboxRecord, saveOutboxRecord } from './outbox-db';

/**
 * Hoisted because vi.mock factories run before ordinary top-level constants are set.
 */
const database = vi.hoisted(() => new Map<string, { clientId: string }>());
vi.mock('./outbox-db', () => ({
  saveOutboxRecord: vi.fn(async (entry: { clientId: string }) => void database.set(entry.clientId, entry)),
  deleteOutboxRecord: vi.fn(async (clientId: string) => void database.delete(clientId)),
  readOutboxRecords: async () => [...database.values()],
}));
vi.mock('./sending-api', () => ({ findStoredMessage: async () => null }));
vi.mock('./waiting-line', () => ({ pauseUntilConnected: () => new Promise(() => {}) }));

let values: Map<string, string>;
const entry = { chatId: '7', attachments: [], useGroup: true, myId: '1', autoRetry: true };

/** Opens the page again with the stored data. */
async function openPage(): Promise<typeof import('./outbox')> {
  vi.resetModules();
  // Must follow the reset, or the user would be set in the former page's store.
  await signIn('1');
  return import('./outbox');
}

async function signIn(id: string): Promise<void> {
  const { useAuthStore } = await import('../../core/stores/auth-store');
  useAuthStore.setState({ user: { id } as never });
}

beforeEach(() => {
  database.clear();
  values = stubLocalStorage();
});

test('a cancelled message does not come back when the page closes before the database has deleted it', async () => {
  let outbox = await openPage();
  await outbox.persistOutboxRecord({ ...entry, clientId: 'pending-1', text: 'ой' });
  await outbox.persistOutboxRecord({ ...entry, clientId: 'pending-2', text: 'не ушло' });
  // Hangs one call, so the later withdrawal can still delete the record.
  vi.mocked(deleteOutboxRecord).mockImplementationOnce(() => new Promise(() => {}));
  (await import('./withdrawals')).discardOutboxMessage('pending-1');

  // The database also serves when the browser has lost the other copies.
  values.delete('chat:outbox:pending-2');
  outbox = await openPage();
  await outbox.mergeStoredOutbox();
  // The new page has an empty droppedIds, so the isOutboxDiscarded check in mergeStoredOutbox has
  // to keep pending-1 out.
  expect(outbox.listOutbox()).toMatchObject([{ text: 'не ушло' }]);
  (await import('./withdrawals')).withdrawLeftMessages();
  await vi.waitFor(() => expect([...database.keys()]).toEqual(['pending-2']));
});

test('a message that the database cannot take at the sign-out is not lost', async () => {
  let outbox = await openPage();
  // Rejects the later save in sealLeftOutbox too, so the local record is not overwritten with the
  // sealed marker.
  vi.mocked(saveOutboxRecord).mockRejectedValue(new DOMException('', 'QuotaExceededError'));
  await outbox.persistOutboxRecord({ ...entry, clientId: 'pending-1', text: 'не ушло' });
  await signIn('2');
  await outbox.sealLeftOutbox();
  outbox = await openPage();
  await outbox.mergeStoredOutbox();
  expect(outbox.listOutbox()).toMatchObject([{ text: 'не ушло' }]);
});

test('a message leaves the chat when another page has deleted it before this one was listening', async () => {
  const outbox = await openPage();
  await outbox.persistOutboxRecord({ ...entry, clientId: 'pending-1', text: 'ой' });
  const { messagesOf, useChatStore } = await import('../../core/stores/chat-store');
  // The failed mark matters: forgetElsewhere leaves other messages in the chat.
  const message = { id: 'pending-1', from: 'me', text: 'ой', failed: true } as Message;
  useChatStore.setState({ chats: [{ id: '7', unread: 0, messages: [message] } as unknown as Chat] });
  values.delete('chat:outbox:pending-1');
  // Elements are evaluated left to right: listOutbox notices the missing record and removes the
  // message before messagesOf reads the chat.
  expect([outbox.listOutbox(), messagesOf('7')]).toEqual([[], []]);
});
