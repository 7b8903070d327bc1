/*
 * Tests exchangeAccessToken against a stubbed fetch and a mocked setAuthToken.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { exchangeAccessToken } from './auth-api';

/**
 * vi.mock is moved above the imports, so the function it uses must be created in vi.hoisted.
 */
const { setAuthToken } = vi.hoisted(() => ({ setAuthToken: vi.fn() }));
vi.mock('../core/account/auth-token', async (original) => ({ ...(await original<object>()), setAuthToken }));

beforeEach(() => {
  setAuthToken.mockClear();
  // A bare EventTarget offers events but nothing else of a browser window.
  vi.stubGlobal('window', new EventTarget());
});
const answer = (body: object) => vi.stubGlobal('fetch', async () => Response.json(body));

// The token may stand at the top or inside data, and a data object without one must not hide it.
it.each([{ token: 'key' }, { data: { token: 'key' } }, { token: 'key', data: { userId: 5 } }])(
  'signs in with the token in %j',
  async (body) => {
    answer(body);
    await exchangeAccessToken('once');
    expect(setAuthToken).toHaveBeenCalledWith('key');
  },
);

it('signs nobody in with an empty token', async () => {
  // The status is 200, so the empty token alone must cause the failure.
  answer({ data: { token: '' } });
  await expect(exchangeAccessToken('once')).rejects.toThrow('Access token exchange failed (HTTP 200)');
  expect(setAuthToken).not.toHaveBeenCalled();
});
