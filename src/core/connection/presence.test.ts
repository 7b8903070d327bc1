/*
 * Runs the presence reports against a fake window, document, socket and clock, and compares the
 * events sent in each phase. Handlers caught from `socket.on` play the server's side, while
 * `takeSent` empties the log, so every expectation covers only what happened since the previous
 * one.
 */
import type { Socket } from 'socket.io-client';
import { expect, it, vi } from 'vitest';
import { emitAppEvent } from '../events';
import { setAppActive } from './foreground';
import { startPresence } from './presence';

/** A browser window and a connection that only record calls. */
function openPage() {
  vi.useFakeTimers();
  const state = { visibilityState: 'visible', isFocused: true };
  const page = new EventTarget();
  vi.stubGlobal('window', page);
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hasFocus: () => state.isFocused }));
  // `Object.assign` would read a getter once and copy its value, so the live property is defined
  // separately.
  Object.defineProperty(document, 'visibilityState', { get: () => state.visibilityState });

  const sent: string[] = [];
  const handlers = new Map<string, () => void>();
  const socket = {
    connected: true,
    on: (event: string, handler: () => void) => handlers.set(event, handler),
    emit: (event: string) => sent.push(event.replace('presence:', '')),
  } as unknown as Socket;
  // The stubs must be in place by now, because the first call attaches the page listeners, and
  // later calls skip that.
  startPresence(socket, () => socket);
  return {
    /** What was sent since the last call. */
    takeSent: () => sent.splice(0),
    connect: () => handlers.get('connect')?.(),
    disconnect: () => handlers.get('disconnect')?.(),
    focus: (isFocused: boolean) => {
      state.isFocused = isFocused;
      page.dispatchEvent(new Event(isFocused ? 'focus' : 'blur'));
    },
  };
}

it('reports the user present only while the page is in front and has the focus', () => {
  const { takeSent, connect, disconnect, focus } = openPage();
  connect();
  // One ping goes out at once, then one each at 50,000 and 100,000 ms.
  vi.advanceTimersByTime(100_000);
  expect(takeSent()).toEqual(['active', 'ping', 'ping', 'ping']);

  focus(false);
  vi.advanceTimersByTime(100_000);
  expect(takeSent()).toEqual(['inactive']);

  setAppActive(false);
  focus(true);
  expect(takeSent()).toEqual(['inactive']);

  setAppActive(true);
  emitAppEvent('chat-app-resume');
  expect(takeSent()).toEqual(['active', 'ping']);
  // `connected` stays true here, so only the cleared interval explains the silence that follows.
  disconnect();
  vi.advanceTimersByTime(100_000);
  expect(takeSent()).toEqual([]);
});
