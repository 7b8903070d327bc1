/*
 * Describes the attachments of the demo chats as functions that run only once they are given a
 * service and an owner, so a script can name a file before anything is stored. Real files go
 * through storeMedia, either as a path to copy or as bytes, and attachmentOf turns the result into
 * a record. Stickers, locations and contacts skip that path: their records are put together here
 * from a URL and metadata.
 */
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { attachmentOf, type NewMedia, storeMedia } from '../media/media-store.ts';
import { stickerUrl } from '../stickers/stickers.ts';
import type { Service } from '../service.ts';
import type { AttachmentRecord, UserRow } from '../state/records.ts';

const FILES = join(import.meta.dirname, 'files');

/** Creates an attachment for its sender. */
export type Attach = (service: Service, ownerId: number) => AttachmentRecord | Promise<AttachmentRecord>;

export const filePath = (path: string) => join(FILES, path);

type More = Partial<Pick<NewMedia, 'meta' | 'transcript' | 'pace'>>;

/**
 * Each call of the returned function runs storeMedia anew, so a shared constant such as seaVideo
 * can serve several senders, each with their own ownerId.
 */
export const stored =
  (path: string, name: string, kind: string, more: More = {}): Attach =>
  async (service, ownerId) =>
    attachmentOf(await storeMedia(service, { copy: filePath(path) }, { ownerId, name, kind, ...more }));

/** A large file, created on first use. */
export const made =
  (make: () => Promise<string>, name: string, kind: string): Attach =>
  async (service, ownerId) =>
    attachmentOf(await storeMedia(service, { copy: await make() }, { ownerId, name, kind }));

/** A file that claims to be a picture, video or sound, but is damaged. */
export const broken =
  (name: string, kind: string): Attach =>
  async (service, ownerId) =>
    attachmentOf(await storeMedia(service, { bytes: Buffer.from('засвечено') }, { ownerId, name, kind }));

/**
 * For example, photo('lake', 'Озеро') copies photos/lake.webp and shows it as "Озеро.webp".
 */
export const photo = (file: string, name: string) => stored(`photos/${file}.webp`, `${name}.webp`, 'photo');

export const seaVideo = stored('videos/sea.webm', 'Залив утром.webm', 'video');
export const olgaRound = stored('videos/olga.webm', 'Видеосообщение.webm', 'round');
export const tune = stored('sounds/tune.ogg', 'Утро на пристани.ogg', 'music', { meta: { duration: 14.9 } });
export const signDrawing = stored('documents/sign.pdf', 'Чертёж вывески.pdf', 'file');

/**
 * The duration is stated by the caller, not measured here, so it must be changed together with the
 * sound file.
 */
export const voice = (file: string, duration: number, transcript: string) =>
  stored(`sounds/${file}.ogg`, 'Голосовое сообщение.ogg', 'voice', { meta: { duration }, transcript });

export const textFile =
  (name: string, text: string): Attach =>
  async (service, ownerId) =>
    attachmentOf(await storeMedia(service, { bytes: Buffer.from(text) }, { ownerId, name, kind: 'file' }));

/**
 * sticker('tavo', 'ok') gives the name "ok.webp" and the stickerId "tavo:ok". The owner is
 * ignored, because nothing is stored for them.
 */
export const sticker =
  (pack: string, file: string): Attach =>
  () => ({
    kind: 'sticker',
    url: stickerUrl(pack, `${file}.webp`),
    name: `${file}.webp`,
    mime: 'image/webp',
    meta: { stickerId: `${pack}:${file}`, packId: pack },
  });

export const place =
  (title: string, address: string, lat: number, lng: number): Attach =>
  () =>
    pointAt(lat, lng, { title, address, city: 'Приозерск', country: 'Россия' });

/** The last point of a live position that has ended. */
export const sharedWay =
  (lat: number, lng: number, expiresAt: string): Attach =>
  () =>
    pointAt(lat, lng, { accuracy: 14, live: true, shareId: randomUUID(), updatedAt: expiresAt, expiresAt });

/**
 * The link puts longitude first, while the parameters and meta start with latitude: 61.0294,
 * 30.1188 becomes ll=30.1188%2C61.0294. Swapping them would move the point.
 */
const pointAt = (lat: number, lng: number, more: object): AttachmentRecord => ({
  kind: 'location',
  url: `/maps/?ll=${lng}%2C${lat}&z=16&pt=${lng}%2C${lat}`,
  meta: { lat, lng, ...more },
});

/**
 * A user without a phone gets the bare URL "tel:" and an empty phone in meta.
 */
export const contact =
  ({ id, username, login, phone = '' }: UserRow): Attach =>
  () => ({
    kind: 'contact',
    url: `tel:${phone}`,
    name: username,
    meta: { name: username, phone, userId: id, userName: login },
  });
