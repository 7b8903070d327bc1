import { expect, test } from 'vitest';
import { contentSecurityPolicy } from './content-security-policy.ts';

test('the page talks with its own hosts and nobody else', () => {
  const sourcesOf = (settings: Record<string, string>) =>
    /connect-src ([^;]*)/.exec(contentSecurityPolicy('', settings))?.[1]?.split(' ');
  expect(sourcesOf({})).toEqual(["'self'", 'data:', 'blob:']);
  expect(
    sourcesOf({ VITE_API_ORIGIN: 'https://api.test/', VITE_STORAGE_ORIGIN: 'https://files.test' })?.slice(3),
  ).toEqual(['https://api.test', 'https://files.test', 'https://*.files.test', 'wss://api.test']);
});
