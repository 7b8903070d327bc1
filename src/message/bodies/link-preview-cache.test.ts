/*
 * Checks the limits of the preview cache: how many entries survive a reload, what damaged storage
 * yields, and how long texts and addresses may be. Resetting the modules and importing again acts
 * as a reload, because the map in memory is lost while the stubbed storage stays.
 */
import { expect, test, vi } from 'vitest';

test('the newest 200 previews are kept after the page closes', async () => {
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  const first = await import('./link-preview-cache');
  // The 201st entry pushes out address 0. Writing address 1 again changes its value but not its
  // place in the map, so it is the next to go.
  for (let index = 0; index < 201; index += 1) first.rememberLinkPreview(`https://${index}.example`, { title: 'а' });
  first.rememberLinkPreview('https://1.example', null);

  vi.resetModules();
  const later = await import('./link-preview-cache');
  expect(later.recallLinkPreview('https://0.example')).toBeUndefined();
  expect(later.recallLinkPreview('https://1.example')).toBeNull();
  later.rememberLinkPreview('https://201.example', null);
  expect(later.recallLinkPreview('https://1.example')).toBeUndefined();

  vi.resetModules();
  // The text ends inside a string, so it cannot be parsed as JSON.
  stored.forEach((_, key) => stored.set(key, '[["a"], 5, "'));
  expect((await import('./link-preview-cache')).recallLinkPreview('https://2.example')).toBeUndefined();
});

test('foreign pages cannot fill the storage', async () => {
  const { readLinkPreview, recallLinkPreview, rememberLinkPreview } = await import('./link-preview-cache');
  const flood = 'а'.repeat(1_000_000);
  const preview = readLinkPreview({ siteName: flood, title: flood, description: flood, image: `data:${flood}` });
  expect(JSON.stringify(preview).length).toBeLessThan(2000);
  // The address itself is over the limit of 1000 characters, so nothing is remembered, however
  // short the preview is.
  rememberLinkPreview(`https://a.example/${flood}`, preview);
  expect(recallLinkPreview(`https://a.example/${flood}`)).toBeUndefined();
});
