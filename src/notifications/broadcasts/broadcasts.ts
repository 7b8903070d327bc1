/** The announcements above the chats, and how long the user has hidden each of them. */

import { usableMediaSrc } from '../../core/cache/media-addresses';
import { isRecord, toTrimmedString } from '../../core/text/values';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';

export interface Broadcast {
  id: string;
  title: string;
  body: string;
  media: { kind: 'photo' | 'video'; url: string } | null;
  button: { url: string; label: string } | null;
  /** Whether the user may hide it for a while. */
  closeable: boolean;
}

export function readBroadcast(record: Record<string, unknown>): Broadcast {
  const text = (name: string) => toTrimmedString(record[name]);
  const [mediaUrl, buttonUrl] = [usableMediaSrc(text('mediaUrl')), webAddress(text('buttonUrl'))];
  const mediaKind = mediaKindOf(mediaUrl, text('mediaKind'));
  return {
    id: text('id'),
    title: text('title'),
    body: text('body'),
    media: mediaKind && { kind: mediaKind, url: mediaUrl },
    button: buttonUrl ? { url: buttonUrl, label: text('buttonLabel') } : null,
    closeable: record.closeable === true,
  };
}

function mediaKindOf(url: string, kind: string): 'photo' | 'video' | null {
  if (!url) return null;
  if (kind === 'photo' || /\.(?:png|jpg|jpeg|svg|webp)/i.test(url)) return 'photo';
  return kind === 'video' || /\.mp4/i.test(url) ? 'video' : null;
}

function webAddress(address: string): string | null {
  if (!URL.canParse(address)) return null;
  const { protocol, href } = new URL(address);
  return protocol === 'https:' || protocol === 'http:' ? href : null;
}

/** How long an announcement stays hidden. */
export const SNOOZE_MS = 600_000;

/** The ids of hidden announcements, each with the time at which the announcement returns. */
export type Snoozes = Readonly<Record<string, number>>;

export const snoozesKey = (userId: string): string => `chat:broadcasts:snoozed:${userId}`;

export function readBroadcastSnoozes(key: string, now = Date.now()): Snoozes {
  const stored = readLocalJson(key);
  return activeSnoozes(isRecord(stored) ? stored : {}, now);
}

export const storeBroadcastSnoozes = (key: string, snoozes: Snoozes) => storeLocalValue(key, JSON.stringify(snoozes));

/** A time far ahead comes from a clock that was wrong. Tabs may differ a little in their time. */
export function activeSnoozes(snoozes: Record<string, unknown>, now = Date.now()): Snoozes {
  const isActive = (entry: [string, unknown]): entry is [string, number] =>
    typeof entry[1] === 'number' && entry[1] > now && entry[1] < now + 2 * SNOOZE_MS;
  return Object.fromEntries(Object.entries(snoozes).filter(isActive));
}
