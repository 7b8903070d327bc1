import { expect, test, vi } from 'vitest';

test('the newest 200 pages are remembered beyond the visit', async () => {
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  const first = await import('./link-preview-cache');
  for (let index = 0; index < 201; index += 1) first.rememberLinkPreview(`https://${index}.example`, { title: 'а' });
  first.rememberLinkPreview('https://1.example', null);

  vi.resetModules();
  const later = await import('./link-preview-cache');
  expect(later.recallLinkPreview('https://0.example')).toBeUndefined();
  expect(later.recallLinkPreview('https://1.example')).toBeNull();
  later.rememberLinkPreview('https://201.example', null);
  expect(later.recallLinkPreview('https://1.example')).toBeUndefined();

  vi.resetModules();
  stored.forEach((_, key) => stored.set(key, '[["a"], 5, "'));
  expect((await import('./link-preview-cache')).recallLinkPreview('https://2.example')).toBeUndefined();
});
