/*
 * Checks `isClientOrigin` with a fixed web origin and fixed network addresses, so the results do
 * not depend on the machine.
 */
import { expect, test, vi } from 'vitest';
import { isClientOrigin } from './cross-origin.ts';

// The tested module reads this variable while it loads. An ordinary assignment would run after the
// imports, too late.
vi.hoisted(() => (process.env.VITE_WEB_ORIGIN = 'https://chat.example'));
vi.mock('node:os', async (load) => ({
  ...(await load<object>()),
  networkInterfaces: () => ({
    wifi: [
      { address: '192.168.1.5', family: 'IPv4' },
      { address: 'fd00::5', family: 'IPv6' },
    ],
  }),
}));

// A URL keeps the brackets around an IPv6 host name, so fd00::5 must match as [fd00::5].
test.each([
  ['http://localhost:3000', '127.0.0.1', true],
  ['capacitor://localhost', '127.0.0.1', true],
  ['https://chat.example', '127.0.0.1', true],
  ['https://other.example', '127.0.0.1', false],
  ['http://192.168.1.5:3000', '127.0.0.1', false],
  ['http://192.168.1.5:3000', '0.0.0.0', true],
  ['http://192.168.1.5:3000', '192.168.1.5', true],
  ['http://[fd00::5]:3000', '::', true],
  ['http://192.168.1.6:3000', '0.0.0.0', false],
  ['http://leads-here.test:3000', '0.0.0.0', false],
  ['http://192.168.1.5.leads-here.test:3000', '0.0.0.0', false],
  ['null', '0.0.0.0', false],
])('a page of %s may call a service that listens at %s: %s', (origin, host, isAllowed) => {
  expect(isClientOrigin(origin, host)).toBe(isAllowed);
});
