import type { CSSProperties } from 'react';
import { usableMediaSrc } from '../core/cache/media-addresses';
import { safeColor } from '../core/text/safe-color';
import { asRecord, isRecord, toTrimmedString } from '../core/text/values';

/** The background behind the profile picture: a colour, or a picture when the type is "img". */
export interface ProfileCover {
  type: string;
  value: string;
}

export function readProfileCover(value: unknown): ProfileCover | undefined {
  const record = asRecord(value);
  const places = [record, asRecord(record.user), asRecord(record.profile)];
  const cover = places.map(({ personalization }) => personalization).find(Boolean);
  if (!isRecord(cover) || typeof cover.value !== 'string' || !cover.value.trim()) return undefined;
  return { type: toTrimmedString(cover.type).toLowerCase() || 'color', value: cover.value.trim() };
}

/** The cover comes from another user, so only a colour or the address of a picture is accepted. */
export function coverStyle(cover: ProfileCover | undefined): CSSProperties | undefined {
  if (!cover) return undefined;
  if (cover.type !== 'img') {
    const background = safeColor(cover.value, '');
    return background ? { background } : undefined;
  }
  const isAddress = /^(https?:\/\/|\/(?!\/))/i.test(cover.value);
  const picture = isAddress && usableMediaSrc(cover.value);
  return picture ? { backgroundImage: `url("${picture.replace(/["\\\n]/g, encodeURIComponent)}")` } : undefined;
}
