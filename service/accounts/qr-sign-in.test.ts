/*
 * Runs the QR sign-in over HTTP in both directions: with a code shown by the new device and with
 * one shown by a signed-in device. `ask` plays the device without a session, `anna` calls the
 * routes that need a user, and `whoIs` shows to whom a returned token belongs. The tests share one
 * service, so wrong codes counted for the caller's address carry over from one test to the next.
 */
import { createHash, randomBytes } from 'node:crypto';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

let service: TestService;
let anna: TestClient;

beforeAll(async () => {
  service = await startTestService();
  anna = await service.join('anna');
});
afterAll(() => service.close());

const newVerifier = () => randomBytes(32).toString('base64url');
/**
 * The server compares lower-case hex digests, so the hash must be sent in this form.
 */
const hashOf = (verifier: string) => createHash('sha256').update(verifier).digest('hex');

/** A request from a device where nobody is signed in. */
async function ask(path: string, body: object) {
  const response = await fetch(`${service.url}/v2/chat/auth/qr/${path}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
  const data = (await response.json()) as Record<string, string>;
  return { status: response.status, cookie: response.headers.get('set-cookie') ?? '', data };
}

async function whoIs(token: string | undefined) {
  const response = await fetch(`${service.url}/v2/chat/me`, { headers: { cookie: `TavToken=${token}` } });
  // A reply without user data gives undefined, so a useless token fails the comparison with the
  // login instead of throwing here.
  return ((await response.json()) as { data?: { user: { login: string } } }).data?.user.login;
}

describe('a new device shows a code', () => {
  it('is signed in once after the approval, and only with its own verifier', async () => {
    const verifier = newVerifier();
    const { data: opened } = await ask('start', { verifierHash: hashOf(verifier), deviceName: 'Windows · Firefox' });
    const { requestId, pairingCode } = opened;
    expect((await ask('status', { requestId, verifier })).data.status).toBe('pending');
    // Codes from a request that a new device opened cannot be exchanged, because the caller would
    // skip both the approval and the verifier. This 404 also counts as one wrong code.
    expect((await ask('exchange-code', { pairingCode })).status).toBe(404);

    expect(await anna.call(`GET /auth/qr/code/${pairingCode}`)).toMatchObject({
      requestId,
      deviceName: 'Windows · Firefox',
    });
    await anna.call('POST /auth/qr/approve', { requestId });
    await expect(anna.call('POST /auth/qr/approve', { requestId })).rejects.toMatchObject({ status: 409 });

    // The wrong verifier is tried after the approval, when a session is ready to be collected. It
    // must not use the session up: the next call still gets it.
    const stranger = await ask('status', { requestId, verifier: newVerifier() });
    expect(stranger).toMatchObject({ status: 403, cookie: '' });
    const { data, cookie } = await ask('status', { requestId, verifier });
    expect(data.status).toBe('authenticated');
    expect(cookie).toContain(`TavToken=${data.token}`);
    expect(await whoIs(data.token)).toBe('anna');
    expect((await ask('status', { requestId, verifier })).data).toEqual({ status: 'consumed' });
  });

  it('learns that it was refused', async () => {
    const verifier = newVerifier();
    const { requestId } = (await ask('start', { verifierHash: hashOf(verifier) })).data;
    await anna.call('POST /auth/qr/deny', { requestId });
    expect((await ask('status', { requestId, verifier })).data).toEqual({ status: 'denied' });
  });
});

describe('a signed-in device shows a code', () => {
  const open = async (verifier: string) =>
    (await anna.call('POST /auth/qr/authorized/start', { verifierHash: hashOf(verifier) })) as unknown as {
      requestId: string;
      pairingCode: string;
    };

  it('signs in the first device that scans or types the code', async () => {
    const verifier = newVerifier();
    const { requestId } = await open(verifier);
    // A wrong verifier leaves the request open, so the right one succeeds on the next line.
    expect((await ask('status', { requestId, verifier: newVerifier() })).status).toBe(403);
    expect(await whoIs((await ask('status', { requestId, verifier })).data.token)).toBe('anna');
    expect(await anna.call(`GET /auth/qr/requests/${requestId}`)).toMatchObject({ status: 'consumed' });

    const { pairingCode } = await open(newVerifier());
    expect(await whoIs((await ask('exchange-code', { pairingCode })).data.token)).toBe('anna');
    // A used code is still found, so the reply is a status and not a 404, and no failure is
    // counted.
    expect((await ask('exchange-code', { pairingCode })).data).toEqual({ status: 'consumed' });
  });

  it('its code cannot be guessed or withdrawn by others', async () => {
    const { requestId, pairingCode } = await open(newVerifier());
    const igor = await service.join('igor');
    await expect(igor.call('POST /auth/qr/deny', { requestId })).rejects.toMatchObject({ status: 403 });
    const answers = [];
    // The limit is ten failures in the window, so the eleventh try is refused even if no earlier
    // test has left a failure behind.
    for (let tries = 0; tries < 11; tries += 1) answers.push((await ask('exchange-code', { pairingCode: 'A' })).status);
    expect(answers.at(-1)).toBe(429);
    // Even the right code is now refused, since the limit is checked before the code is looked up.
    expect((await ask('exchange-code', { pairingCode })).status).toBe(429);
  });
});
