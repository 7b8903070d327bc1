/*
 * Checks that regenerateBotToken finds the token in a JSON object, in a bare text body and in a
 * quoted JSON string, with window and fetch stubbed and an owner set first.
 */
import { expect, it, vi } from 'vitest';
import { awaitOwner } from '../core/connection/connection-owner';
import { useAuthStore } from '../core/stores/auth-store';
import { regenerateBotToken } from './bots-api';

it.each([{ token: '47:key' }, '47:key', '"47:key"'])('reads the new token from %j', async (answer) => {
  const body = typeof answer === 'string' ? answer : JSON.stringify(answer);
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('fetch', async () => new Response(body));
  useAuthStore.setState({ user: { id: '1' } as never });
  awaitOwner()('1');
  expect(await regenerateBotToken('weather')).toBe('47:key');
});
