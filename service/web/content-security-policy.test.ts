/*
 * Checks the policy text that contentSecurityPolicy builds from settings alone, with an empty
 * document.
 */
import { expect, test } from 'vitest';
import { contentSecurityPolicy } from './content-security-policy.ts';

test('the page connects only to its own hosts', () => {
  // Cuts out the text between "connect-src " and the next semicolon and splits it at spaces. With
  // no settings three sources remain, so slice(3) below leaves just those that the settings add.
  const sourcesOf = (settings: Record<string, string>) =>
    /connect-src ([^;]*)/.exec(contentSecurityPolicy('', settings))?.[1]?.split(' ');
  expect(sourcesOf({})).toEqual(["'self'", 'data:', 'blob:']);
  expect(
    sourcesOf({ VITE_API_ORIGIN: 'https://api.test/', VITE_STORAGE_ORIGIN: 'https://files.test' })?.slice(3),
  ).toEqual(['https://api.test', 'https://files.test', 'https://*.files.test', 'wss://api.test']);
});

test('only the host of the map’s script and those of its parts may run scripts, and only with them may the page have other styles', () => {
  const policy = contentSecurityPolicy('', {
    VITE_MAP_ORIGIN: 'https://maps.test',
    VITE_MAP_SCRIPT_ORIGIN: 'https://script.test',
    VITE_MAP_PART_ORIGINS: 'https://a.test, https://b.test/',
  });
  // The closing semicolon in the expected text matters: it shows that the list ends there, with no
  // further source.
  expect(policy).toContain("script-src 'self' 'wasm-unsafe-eval' https://script.test https://a.test https://b.test;");
  expect(policy).toContain("frame-src 'self' https://maps.test;");
  expect(policy).toContain("style-src 'self' 'unsafe-inline';");
  expect(contentSecurityPolicy('', {})).toContain("style-src 'self';");
});
