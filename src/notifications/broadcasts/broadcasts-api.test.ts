/*
 * Gives fetchActiveBroadcasts both reply shapes through a mocked apiFetch and expects the same
 * parsed announcement from each.
 */
import { expect, test, vi } from 'vitest';
import { DIRECT_API } from '../../config';
import { apiFetch } from '../../core/api/api-fetch';
import { fetchActiveBroadcasts } from './broadcasts-api';

vi.mock('../../core/api/api-fetch', () => ({ apiFetch: vi.fn() }));

test('announcements may be wrapped, and their pictures come from the API host', async () => {
  const broadcasts = [{ id: 1, title: 'Ярмарка', mediaUrl: '/files/fair.png' }];
  for (const reply of [{ broadcasts }, { data: { broadcasts } }]) {
    vi.mocked(apiFetch).mockResolvedValue(reply);
    // The reply holds only a path, so the full address proves that reading the record put
    // DIRECT_API in front.
    const media = { kind: 'photo', url: `${DIRECT_API}/files/fair.png` };
    expect(await fetchActiveBroadcasts(new AbortController().signal)).toMatchObject([{ title: 'Ярмарка', media }]);
  }
});
