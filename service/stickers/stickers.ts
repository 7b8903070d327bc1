import { readFileSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { notFound } from '../http/api-error.ts';
import { sendFile } from '../http/send-file.ts';
import type { Service } from '../service.ts';

const FOLDER = join(import.meta.dirname, '../stickers');
const ADDRESS = '/assets/images/stickers';

const TYPES: Readonly<Record<string, string>> = {
  '.gif': 'image/gif',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.mp4': 'video/mp4',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.webm': 'video/webm',
  '.webp': 'image/webp',
};

interface PackFile {
  folderName: string;
  name: string;
  /** The pictures of the pack, each with its search words. */
  phrases: Record<string, string[]>;
}

const packs = JSON.parse(readFileSync(join(FOLDER, 'packs.json'), 'utf8')) as PackFile[];

/** A pack with missing files and a wrong address. Real packs have such faults, so the app must handle them. */
const LOST_PACK = {
  folderName: 'propazha',
  name: 'Пропажа',
  stickers: ['1.webp', '2.webp', '100%.webp'].map((file) => `${ADDRESS}/propazha/${file}`),
};

/** The address of a sticker that belongs to the service. */
export const stickerUrl = (pack: string, file: string) => `${ADDRESS}/${encodeURIComponent(pack)}/${file}`;

/** The sticker catalog and its pictures. */
export function registerStickers(service: Service): void {
  const offered = packs.map(({ folderName, name, phrases }, index) => {
    const stickers = Object.keys(phrases).map((file) => stickerUrl(folderName, file));
    return { folderName, name, stickers, preview: stickers[0], priority: index === 0, system: index < 2, phrases };
  });
  const catalog = { packs: [...offered, LOST_PACK] };
  service.publicRoute('GET /api/stickers', () => catalog, { base: 'host' });
  service.publicRoute('GET /stickers/packs', () => catalog);

  service.publicRoute(
    `GET ${ADDRESS}/:pack/:file`,
    async ({ params, request, reply }) => {
      const { pack = '', file = '' } = params;
      const known = packs.find(({ folderName }) => folderName === pack)?.phrases;
      if (!known || !Object.hasOwn(known, file)) throw notFound('Такого стикера нет');
      const path = join(FOLDER, pack, file);
      reply.header('Cache-Control', 'public, max-age=86400');
      return sendFile(request, reply, { path, size: (await stat(path)).size, mime: TYPES[extname(file)] ?? '' });
    },
    { base: 'host' },
  );
}
