/*
 * Checks the text forms of a sign-in code in both directions, then the address in a QR code and
 * the device name. The tables pair each input with its result, where null means refused.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { describeQrDevice, formatPairingCode, normalizePairingCode, parseQrLoginPayload } from './pairing-code';

/**
 * The shortest lengths that the parser accepts, 32 and 43 signs. So `slice(1)` gives a value that
 * is just too short.
 */
const ID = 'r'.repeat(32);
const VERIFIER = 'v'.repeat(43);

// The refused texts have a 1 or an O, which the alphabet leaves out, a dot, which belongs to
// addresses, or fewer than ten signs.
it.each([
  ['abcd-efgh-jk', 'ABCDEFGHJK'],
  ['  ABCD EFGH 23 ', 'ABCDEFGH23'],
  ['ABCDEFGH1K', null],
  ['ABCDEFGHOK', null],
  ['ABCDEFGHJK.', null],
  ['ABCDEFGHJ', null],
  ['', null],
])('takes %j for the code %j', (typed, code) => {
  expect(normalizePairingCode(typed)).toBe(code);
});

it('shows a code in groups', () => {
  expect([formatPairingCode('abcdefghjk'), formatPairingCode('abcdef'), formatPairingCode()]).toEqual([
    'ABCD-EFGH-JK',
    'ABCD-EF',
    '',
  ]);
});

describe('the address in a QR code', () => {
  // Without a request in the fragment, the query is read. A missing version counts as 2, and a
  // verifier turns "approve" into "login".
  it.each([
    [`#v=2&mode=approve&request=${ID}`, { mode: 'approve', requestId: ID }],
    [`#v=2&mode=login&request=${ID}&verifier=${VERIFIER}`, { mode: 'login', requestId: ID, verifier: VERIFIER }],
    [`?request=${ID}#top`, { mode: 'approve', requestId: ID }],
    [`#mode=approve&request=${ID}&verifier=${VERIFIER}`, { mode: 'login', requestId: ID, verifier: VERIFIER }],
    [`#v=3&request=${ID}`, null],
    [`#mode=other&request=${ID}`, null],
    [`#mode=login&request=${ID}`, null],
    [`#mode=login&request=${ID}&verifier=${VERIFIER.slice(1)}`, null],
    [`#request=${ID.slice(1)}`, null],
  ])('ending with %s', (end, payload) => {
    expect(parseQrLoginPayload(` https://chat.example/qr-login/${end} `)).toEqual(payload);
  });

  it('opens the sign-in page', () => {
    expect(parseQrLoginPayload(`https://chat.example/m#request=${ID}`)).toBeNull();
    expect(parseQrLoginPayload(`/qr-login#request=${ID}`)).toBeNull();
  });
});

describe('the name of a device', () => {
  afterEach(() => void vi.unstubAllGlobals());

  // The earliest match in the user agent wins, so the Android row gives "Linux". "Quiet" matches
  // nothing and falls back to `platform`.
  it.each([
    ['Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 Chrome/126.0.0.0 Safari/537.36', 'Linux · Chrome/126.0.0.0'],
    ['Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36', 'Linux'],
    ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) Version/17.5 Safari/604.1', 'iPhone · Safari/604.1'],
    ['Quiet', 'PDP-11'],
  ])('comes from %s', (userAgent, name) => {
    vi.stubGlobal('navigator', { userAgent, platform: 'PDP-11' });
    expect(describeQrDevice()).toBe(name);
  });
});
