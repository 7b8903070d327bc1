/*
 * Runs a recovery of chat 7 with fake timers and a mocked page, then compares the ids left in the
 * store. The chat starts with 9, 10 and 14, and 15 arrives during the request. The table varies
 * what the page holds and when the chat is open.
 */
import { expect, test, vi } from 'vitest';
import { getMessageRecoveryPage } from '../api/message-pages';
import { onAppEvent } from '../events';
import type { Message } from '../records/message';
import { transformChat } from '../records/transform-chat';
import { findChat, useChatStore } from '../stores/chat-store';
import { scheduleMessageRecovery } from './message-recovery';

vi.mock('../api/message-pages', () => ({ getMessageRecoveryPage: vi.fn() }));

/**
 * A higher id gets a later year, so ids and times agree on the order: 9 is from 2009, 15 from
 * 2015.
 */
const message = (id: number) => ({ id: String(id), from: 'them', text: '', rawTime: `${2000 + id}-01-01` }) as Message;
const loadedIds = () =>
  findChat('7')
    ?.messages?.map(({ id }) => id)
    .join(' ');

// In the closed chat, 14 was known before the request and the page lacks it, so it goes, while 15
// came later and stays. A chat open from the start requests no page, so 15 never arrives.
test.each([
  { place: 'a closed chat', page: [12, 13], left: '12 13 15' },
  { place: 'an emptied chat', page: [], left: '15' },
  { place: 'a chat that is opened meanwhile', page: [12, 13], left: '9 10 14 15' },
  { place: 'the open chat', page: [12, 13], left: '9 10 14', hints: 1 },
])('a recovery leaves in $place what is still there', async ({ place, page, left, hints = 0 }) => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  const hear = vi.fn();
  onAppEvent('chat-message-hint', hear);
  const { setActiveChatId, upsertChat, setMessages, addMessage } = useChatStore.getState();
  useChatStore.setState({ chats: [] });
  const chat = transformChat({ id: 7 });
  if (chat) upsertChat(chat);
  setMessages('7', [9, 10, 14].map(message));
  setActiveChatId(place === 'the open chat' ? '7' : null);
  vi.mocked(getMessageRecoveryPage).mockImplementation(async () => {
    addMessage('7', message(15)); // arrives while the page is loading
    if (place === 'a chat that is opened meanwhile') setActiveChatId('7');
    return { messages: page.map(message), prevCursor: page.length > 0 ? '12' : null };
  });

  scheduleMessageRecovery('7');
  await vi.advanceTimersByTimeAsync(1200);
  expect([loadedIds(), hear.mock.calls.length]).toEqual([left, hints]);
});
