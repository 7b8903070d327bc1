import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchPartsAhead } from './parts-ahead';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test('files that an overloaded server has refused are fetched when the user returns', async () => {
  const page = new EventTarget();
  vi.stubGlobal('window', page);
  vi.stubGlobal('document', page);
  vi.stubEnv('PROD', true);
  const refusals = [true, false, true];
  const kept: string[] = [];
  vi.stubGlobal('fetch', async (path: string) => {
    if (refusals.shift()) return Response.json({ message: 'Overloaded' }, { status: 503 });
    kept.push(path);
    return Response.json(['assets/notes.js', 'assets/notes.css']);
  });
  const comeBack = async () => {
    await vi.advanceTimersByTimeAsync(10_000);
    page.dispatchEvent(new Event('focus'));
    await vi.advanceTimersByTimeAsync(10_000);
  };

  const stop = fetchPartsAhead();
  await comeBack();
  expect(kept).toEqual(['/assets/parts.json']);
  await comeBack();
  expect(kept).toEqual(['/assets/parts.json', '/assets/notes.js', '/assets/notes.css']);
  stop();
});
