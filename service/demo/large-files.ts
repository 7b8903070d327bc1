/** Files that are too large for the repository. They are created on first use and then kept. */

import { randomUUID } from 'node:crypto';
import { mkdir, readFile, rename, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { crc32, deflate } from 'node:zlib';
import { filePath } from './attachments.ts';

/**
 * Deleting this folder is harmless: the files are made again when they are next needed.
 */
const FOLDER = join(import.meta.dirname, '../../node_modules/.cache/demo-files');

/**
 * The name alone decides whether a file is made. After a change to what make produces, the old
 * file stays in use until it is deleted or the name changes.
 */
async function once(name: string, make: () => Promise<Buffer>): Promise<string> {
  const path = join(FOLDER, name);
  const isThere = await stat(path).then(
    () => true,
    () => false,
  );
  if (isThere) return path;
  await mkdir(FOLDER, { recursive: true });
  // Several services may start at the same time. None of them may find an incomplete file.
  const draft = `${path}.${randomUUID()}`;
  // The draft lies in the same folder, so the rename puts the finished file in place in one step.
  // If two services make it at once, the later rename replaces the earlier file.
  await writeFile(draft, await make());
  await rename(draft, path);
  return path;
}

/**
 * The length of the tune in seconds. 3600 / 14.942 is about 240.9, so 241 copies are joined,
 * slightly more than an hour.
 */
const TUNE_S = 14.942;

/** An hour of sound that repeats one tune. */
export const hourOfSound = () =>
  once('hour.mp3', async () => {
    const tune = await readFile(filePath('sounds/tune.mp3'));
    return Buffer.concat(Array.from({ length: Math.ceil(3600 / TUNE_S) }, () => tune));
  });

const WIDTH = 7680;
const HEIGHT = 5216;
/**
 * Sky colours take the indexes 0 to 95 and the four hills 96 to 99. A pixel is one byte, so there
 * may be at most 256 colours in total.
 */
const SKY_COLORS = 96;
/**
 * From the farthest to the nearest. Top and swing are shares of the picture's height, length is in
 * pixels.
 */
const HILLS = [
  { color: [142, 160, 196], top: 0.56, swing: 0.05, length: 1900 },
  { color: [98, 122, 160], top: 0.66, swing: 0.06, length: 1300 },
  { color: [52, 84, 104], top: 0.78, swing: 0.04, length: 820 },
  { color: [28, 54, 62], top: 0.9, swing: 0.03, length: 430 },
] as const;

/** A picture of hills at dawn with 40 megapixels. */
export const hugePicture = () =>
  once('hills.png', async () => {
    const sky = Array.from({ length: SKY_COLORS }, (_, step) => {
      const share = step / SKY_COLORS;
      return [96 + 158 * share, 132 + 70 * share, 190 - 24 * share].map(Math.round);
    });
    // PNG puts a filter byte before each row, hence WIDTH + 1. It stays 0, which means no filter.
    const pixels = Buffer.alloc((WIDTH + 1) * HEIGHT);
    for (let y = 0; y < HEIGHT; y += 1) {
      // The factor 1.4 brings the sky to its last colour at about 71% of the height, and the
      // minimum holds it there. Row 2608, halfway down, gets colour 67.
      const color = Math.min(SKY_COLORS - 1, Math.floor((y / HEIGHT) * SKY_COLORS * 1.4));
      pixels.fill(color, y * (WIDTH + 1) + 1, (y + 1) * (WIDTH + 1));
    }
    for (const [index, { top, swing, length }] of HILLS.entries()) {
      for (let x = 0; x < WIDTH; x += 1) {
        const wave = Math.sin(x / length + index * 2) + 0.4 * Math.sin((x / length) * 2.7 + index);
        const start = Math.round((top + swing * wave) * HEIGHT);
        // Fills down to the bottom edge, so a later hill covers the earlier ones.
        for (let y = start; y < HEIGHT; y += 1) pixels[y * (WIDTH + 1) + 1 + x] = SKY_COLORS + index;
      }
    }
    // The order must match the indexes used above: the sky first, then the hills.
    const palette = Buffer.from([...sky, ...HILLS.map(({ color }) => color)].flat());
    return png(palette, await promisify(deflate)(pixels, { level: 3 }));
  });

/** A picture whose pixels are indexes into a palette. */
function png(palette: Buffer, pixels: Buffer): Buffer {
  // Width, height, 8 bits per pixel and colour type 3, a palette. The remaining three bytes stay
  // 0.
  const head = Buffer.alloc(13);
  head.writeUInt32BE(WIDTH, 0);
  head.writeUInt32BE(HEIGHT, 4);
  head.set([8, 3], 8);
  // The chunks are written in this order, and PNG needs the palette before the pixels and IEND
  // last.
  const chunks = { IHDR: head, PLTE: palette, IDAT: pixels, IEND: Buffer.alloc(0) };
  const parts = Object.entries(chunks).flatMap(([name, content]) => {
    // The checksum covers the name and the content, but the length counts the content alone.
    const named = Buffer.concat([Buffer.from(name), content]);
    const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
    length.writeUInt32BE(content.length);
    sum.writeUInt32BE(crc32(named));
    return [length, named, sum];
  });
  // With latin1, \x89 stays a single byte. UTF-8 would make two of it and break the signature.
  return Buffer.concat([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), ...parts]);
}
