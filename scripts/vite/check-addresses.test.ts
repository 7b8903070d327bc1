/*
 * Resolves a Vite configuration that holds nothing but `checkAddresses`, once per setting. That is
 * enough to run the check, which happens as soon as the configuration is resolved, so nothing is
 * built.
 */
import { resolveConfig } from 'vite';
import { afterEach, expect, test, vi } from 'vitest';
import { checkAddresses } from './check-addresses.ts';

afterEach(() => void vi.unstubAllEnvs());

/** What the build says to a setting. Empty if it goes on. */
async function answerTo(name: string, value: string): Promise<string> {
  // Vite takes `VITE_` variables from the process too, and `envDir: false` keeps `.env` files out.
  vi.stubEnv(name, value);
  const build = resolveConfig({ configFile: false, envDir: false, plugins: [checkAddresses()] }, 'build');
  return build.then(
    () => '',
    (error: Error) => error.message,
  );
}

test.each([
  ['VITE_API_ORIGIN', 'api.example'],
  ['VITE_API_ORIGIN', 'api.example:8443'],
  ['VITE_API_ORIGIN', 'https//api.example'],
  ['VITE_API_ORIGIN', 'https://api.example/v2'],
  ['VITE_STORAGE_ORIGIN', 'https://'],
  ['VITE_DOCUMENTS_ORIGIN', '/documents'],
  ['VITE_MAP_PART_ORIGINS', 'https://a.example, b.example'],
  ['VITE_RUSTORE_URL', 'www.example/app'],
])('the build stops at %s=%s', async (name, value) => {
  expect(await answerTo(name, value)).toContain(`${name}=${value}: `);
});

// The comma at the end leaves an empty address, which counts as this host. Only names in
// `_ORIGINS` are split, so `id=a,b` stays whole.
test.each([
  ['VITE_API_ORIGIN', ''],
  ['VITE_API_ORIGIN', ' http://localhost:4000/ '],
  ['VITE_DOCUMENTS_ORIGIN', 'https://example.org/documents/'],
  ['VITE_IDENTITY_URL', '/sign-in'],
  ['VITE_MAP_PART_ORIGINS', 'https://a.example, https://*.b.example,'],
  ['VITE_GOOGLE_PLAY_URL', 'https://store.example/app?id=a,b'],
  ['VITE_STUN_SERVERS', 'stun:stun.example:3478'],
])('the build accepts %s=%s', async (name, value) => {
  expect(await answerTo(name, value)).toBe('');
});
