/*
 * Sends missed calls as app events and pointer movements as signs of the user, then compares the
 * toasts on show. The same five waiting calls go through all the steps, so each step depends on
 * the ones before it.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { useCallStore } from '../../calls/call-store';
import { emitAppEvent } from '../../core/events';
import { hideInAppToast, useInAppToasts } from '../../ui/layers/in-app-toast';
import { useAlertSlot } from '../emergency/alert-slot';
import { watchMissedRings } from './missed-rings';

beforeEach(() => {
  const stored = new Map<string, string>();
  // A bare event target is enough of a window here, since the test only dispatches pointer events
  // on it.
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
    removeItem: (key: string) => void stored.delete(key),
  });
});

it('names everybody who has called, a few at a time and not below the screen of a call or alert', () => {
  const stop = watchMissedRings();
  for (const name of ['Анна', 'Лев', 'Анна', 'Ольга', 'Тимур']) {
    emitAppEvent('chat-call-missed', { callId: crypto.randomUUID(), chatId: name, name });
  }
  const named = () => useInAppToasts.getState().toasts.map(({ chatId }) => chatId);
  const move = (buttons = 0) => window.dispatchEvent(Object.assign(new Event('pointermove'), { buttons }));

  useAlertSlot.setState({ alert: { id: '1' } as never });
  move();
  expect(named()).toEqual([]);
  useAlertSlot.setState({ alert: null });
  useCallStore.setState({ session: { phase: 'active' } as never });
  move();
  expect(named()).toEqual([]);
  // Somebody may need the user before a long call ends.
  useCallStore.setState({ isMinimized: true });
  // A toast would take the press under way.
  move(1);
  expect(named()).toEqual([]);
  move();
  move();
  // Five calls came from four people, as Анна called twice. Three toasts appear and the second
  // movement adds none, so Тимур has to wait until they are hidden.
  expect(named()).toEqual(['Анна', 'Лев', 'Ольга']);
  useInAppToasts.getState().toasts.forEach(hideInAppToast);
  move();
  expect(named()).toEqual(['Тимур']);
  useCallStore.getState().reset();
  stop();
});
