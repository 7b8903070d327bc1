/*
 * Checks how a location card takes updates, which state it shows, and how its links and address
 * are built. The update cases pass through the real chat store, which is filled anew for each
 * case. Times are minutes after 12:00 UTC on one fixed day, so no case depends on the real clock.
 */
import { expect, test } from 'vitest';
import type { Chat } from '../core/records/chat';
import type { LocationInfo, Message } from '../core/records/message';
import { findMessage, useChatStore } from '../core/stores/chat-store';
import { parseAddressDetails, parseAddressMetadata } from './address-details';
import { applyLiveLocationUpdate } from './live-location-updates';
import { buildMapLink, buildMapWidgetLink } from './map-links';
import { cardStateOf } from './use-live-card';

const time = (minute: number) => new Date(Date.UTC(2026, 0, 1, 12, minute)).toISOString();
/**
 * The base card: measured at minute 5, expiring at minute 60. Cases override single fields of it.
 */
const shown = { lat: 1, lng: 2, shareId: 'a', live: true, accuracy: 9, updatedAt: time(5), expiresAt: time(60) };

/** The point of a card after an update. */
function updated(update: unknown, location: LocationInfo = shown): LocationInfo | undefined {
  // A message holds its point twice, as location and as attachment meta. Both must still agree
  // after an accepted or a refused update.
  const attachments = [{ kind: 'location', meta: { ...location } }];
  const message = { id: '3', kind: 'location', location, attachments } as unknown as Message;
  useChatStore.setState({ chats: [{ id: '7', messages: [message] } as Chat] });
  applyLiveLocationUpdate('7', '3', update);
  const changed = findMessage('7', '3');
  expect(changed?.attachments?.[0]?.meta).toEqual(changed?.location);
  return changed?.location;
}

test('a card accepts every newer point of its live position, and the end at any time', () => {
  const news = { lat: '5', lng: 6, shareId: 'a', updatedAt: time(6) };
  // Its updatedAt, minute 1, is older than the card's minute 5. It is accepted because stoppedAt
  // bypasses the comparison of times.
  const stop = { ...news, live: false, updatedAt: time(1), stoppedAt: time(7) };
  // The text "5" becomes a number, the token is dropped, and accuracy and expiresAt stay because
  // the update does not mention them.
  expect(updated({ ...news, refreshToken: 'secret' })).toEqual({ ...shown, lat: 5, lng: 6, updatedAt: time(6) });
  expect(updated(stop)).toMatchObject({ live: false, stoppedAt: time(7) });
  // An equal time counts as news, since the comparison is "not older".
  expect(updated({ ...news, updatedAt: time(5) })?.lat).toBe(5);

  const ended = { ...shown, live: false, stoppedAt: time(6) };
  for (const [update, before] of [
    [{ ...news, updatedAt: time(4) }, shown],
    [{ ...news, shareId: 'b' }, shown],
    [{ ...news, shareId: undefined }, shown],
    [{ ...news, lat: 'north' }, shown],
    [{ ...news, live: true, updatedAt: time(9) }, ended],
  ] as const) {
    // Compares identity, not content: a refused update must leave the very same location object in
    // the store.
    expect(updated(update, before)).toBe(before);
  }
});

// A point from minute 5 is still live at 6 and stale at 6.1. Expiry counts from minute 60 itself.
test.each([
  ['place', { shareId: undefined }, 5],
  ['live', {}, 6],
  ['stale', {}, 6.1],
  ['stale', { updatedAt: 'yesterday' }, 5],
  ['ended', {}, 60],
  ['ended', { live: false }, 5],
  ['ended', { expiresAt: undefined }, 5],
])('a card shows "%s" for %o at minute %d', (state, location, minute) => {
  const now = Date.UTC(2026, 0, 1, 12) + minute * 60_000;
  expect(cardStateOf({ location: { ...shown, ...location } }, now)).toBe(state);
});

test('links have the longitude first', () => {
  // The arguments are latitude, then longitude, so 60.5 and 30 appear swapped in the link.
  expect(buildMapLink(60.5, 30)).toMatch(/\/maps\/\?ll=30%2C60\.5&z=16&pt=30%2C60\.5$/);
  expect(buildMapWidgetLink(60.5, 30)).toMatch(
    /\/map-widget\/v1\/\?ll=30%2C60\.5&z=16&pt=30%2C60\.5,pm2blm&size=small$/,
  );
});

test('reads an address from each field that the map service may use', () => {
  const metadata = { text: 'Россия', precision: ' exact ', Address: { formatted: 'Озёрная, 4', postal_code: '' } };
  expect(parseAddressMetadata(metadata)).toEqual({ address: 'Озёрная, 4', postalCode: null, precision: 'exact' });
  expect(parseAddressMetadata(null)).toEqual({ address: null, postalCode: null, precision: null });
  const place = { properties: { get: () => metadata }, getAddressLine: () => 'Озёрная улица, 4' };
  // The place's own address line wins over the formatted address in its metadata.
  expect(parseAddressDetails({ geoObjects: { get: () => place } }).address).toBe('Озёрная улица, 4');
  expect(parseAddressDetails({ geoObjects: { get: () => undefined } }).address).toBeNull();
});
