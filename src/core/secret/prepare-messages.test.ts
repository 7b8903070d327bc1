import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { readPublicKey } from '../api/people-api';
import type { Chat } from '../records/chat';
import type { Message } from '../records/message';
import type { User } from '../records/user';
import { useAuthStore } from '../stores/auth-store';
import { useChatStore } from '../stores/chat-store';
import { DECRYPTION_FAILED_TEXT, decryptE2eeText } from './cipher';
import { decryptSecretPreview, prepareMessages } from './prepare-messages';

vi.mock('../api/people-api', () => ({ readPublicKey: vi.fn() }));
vi.mock('./cipher', async (importOriginal) => ({
  ...(await importOriginal<typeof import('./cipher')>()),
  decryptE2eeText: vi.fn(),
}));

/** The person's key on the service. Only this key decrypts a text "E2EE:<key>:<plain>". */
let publishedKey: string | null;
let peerId = 0;

const chat = (fields: Partial<Chat>) => ({ id: '7', name: 'Погода', unread: 0, preview: '', ...fields }) as Chat;
const message = (fields: Partial<Message>) => ({ id: '1', from: 'them', text: '', ...fields }) as Message;

beforeEach(() => {
  publishedKey = 'new';
  peerId += 1; // The device remembers keys, so each test needs a new person.
  useAuthStore.setState({ user: { id: 'me' } as User });
  vi.mocked(readPublicKey)
    .mockReset()
    .mockImplementation(async () => publishedKey);
  vi.mocked(decryptE2eeText).mockImplementation(async (text, keys) => {
    const [, sealedFor, plain] = text.split(':');
    return keys.includes(sealedFor ?? '') ? (plain ?? '') : DECRYPTION_FAILED_TEXT;
  });
  useChatStore.setState({ chats: [chat({ kind: 'secret', peerId: String(peerId) })] });
});

test('all texts of a secret message are decrypted, with one request for the key', async () => {
  const sealed = 'E2EE:new:да';
  const replyTo = { id: '3', text: 'E2EE:new:ты идёшь?', quote: 'E2EE:new:идёшь' };
  const plain = message({ id: '2', text: 'без шифра' });
  const prepared = await prepareMessages('7', [message({ text: sealed, caption: sealed, replyTo }), plain]);
  expect(prepared).toMatchObject([
    { text: 'да', caption: 'да', replyTo: { id: '3', text: 'ты идёшь?', quote: 'идёшь' } },
    { text: 'без шифра' },
  ]);
  expect(prepared[1]).toBe(plain);
  expect(readPublicKey).toHaveBeenCalledOnce();
});

test('a new key of the other person is requested once before giving up', async () => {
  publishedKey = 'old';
  expect(await prepareMessages('7', [message({ text: 'E2EE:old:раньше' })])).toMatchObject([{ text: 'раньше' }]);
  publishedKey = 'new';
  const page = ['E2EE:new:теперь', 'E2EE:lost:никогда'].map((text) => message({ text }));
  expect(await prepareMessages('7', page)).toMatchObject([{ text: 'теперь' }, { text: DECRYPTION_FAILED_TEXT }]);
  expect(vi.mocked(readPublicKey).mock.calls.length).toBeLessThanOrEqual(3);
});

test('without a key, the chat shows the notice and the list hides the text', async () => {
  publishedKey = null;
  const secret = chat({ kind: 'secret', peerId: String(peerId), preview: 'E2EE:new:да' });
  expect(await prepareMessages('7', [message({ text: secret.preview })])).toMatchObject([
    { text: DECRYPTION_FAILED_TEXT },
  ]);
  expect(await decryptSecretPreview(secret)).toMatchObject({ preview: 'Новое сообщение' });
});

test("a bot's messages carry its name, and other chats may contain text that looks encrypted", async () => {
  useChatStore.setState({ chats: [chat({ kind: 'bot' })] });
  const messages = [message({ author: 'bot' }), message({ from: 'me' })];
  expect(await prepareMessages('7', messages)).toMatchObject([{ author: 'Погода' }, { from: 'me' }]);
  useChatStore.setState({ chats: [chat({ kind: 'group' })] });
  expect(await prepareMessages('7', [message({ text: 'E2EE: это что?' })])).toMatchObject([{ text: 'E2EE: это что?' }]);
  expect(readPublicKey).not.toHaveBeenCalled();
});
