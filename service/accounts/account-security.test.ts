/*
 * Checks the passcode reset and the emergency lock through requests to one running service. All
 * tests share that service and the account of `anna`, so their order matters: codes requested by
 * one test precede those of the next, and the lock must come last because it ends her session.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

let service: TestService;
let anna: TestClient;

beforeAll(async () => {
  service = await startTestService();
  anna = await service.join('anna');
});
afterAll(() => service.close());

/** Requests a code and reads it from the service's console. */
async function requestCode(): Promise<{ hash: unknown; code: string }> {
  // The local name hides the global `console`, hence `globalThis`. The spy also keeps the codes
  // out of the test's output.
  const console = vi.spyOn(globalThis.console, 'log').mockReturnValue();
  const { hash } = await anna.call('POST /security/passcode/reset/request');
  return { hash, code: /код (\d{6})/.exec(String(console.mock.lastCall))?.[1] ?? '' };
}

/**
 * A fixed guess could happen to be the right code. Only for 111111 does this give 222222.
 */
const wrong = (code: string) => (code === '111111' ? '222222' : '111111');

it('resets a passcode with the code that was sent, once', async () => {
  const { hash, code } = await requestCode();
  const verify = (typed: string) => anna.call('POST /security/passcode/reset/verify', { hash, code: typed });
  // A wrong attempt does not use up the code, but the first right one does.
  await expect(verify(wrong(code))).rejects.toMatchObject({ status: 400, message: 'Неверный код' });
  await verify(code);
  await expect(verify(code)).rejects.toMatchObject({ status: 400 });
});

it('rejects a code after five wrong attempts, and limits new codes', async () => {
  const { hash, code } = await requestCode();
  const verify = (typed: string) => anna.call('POST /security/passcode/reset/verify', { hash, code: typed });
  // Four wrong attempts get 400 and the fifth 429. After that, even the right code is refused.
  for (let tries = 0; tries < 4; tries += 1) await expect(verify(wrong(code))).rejects.toMatchObject({ status: 400 });
  await expect(verify(wrong(code))).rejects.toMatchObject({ status: 429 });
  await expect(verify(code)).rejects.toMatchObject({ status: 400 });

  // With the request of the first test and the one above, six have succeeded after this loop. The
  // seventh gets 429.
  for (let requests = 0; requests < 4; requests += 1) await requestCode();
  await expect(requestCode()).rejects.toMatchObject({ status: 429 });
});

it('locks the account after the right word, and keeps reporting the lock', async () => {
  await expect(anna.call('POST /account/emergency-lock', { confirm: 'НЕТ' })).rejects.toMatchObject({ status: 400 });
  await anna.fetch('POST /account/emergency-lock', { confirm: 'LOCK_ACCOUNT', reason: 'user_request' });
  // Waits until the service has ended the session, so that the next request meets the finished
  // lock.
  await anna.event('session:ended');
  // `fetch` hands over the status and the body of a refusal, whereas `call` rejects.
  const { status, data } = await anna.fetch('GET /me');
  expect(status).toBe(423);
  expect(data.data).toMatchObject({ blocked: true, bans: [{ typeLabel: 'Экстренная блокировка' }] });
  // A page that was just opening has not heard of the end.
  await expect(service.connect(anna.userId)).rejects.toThrow('Unauthorized');
});
