import { open } from 'node:fs/promises';
import { measurePicture } from './measure-picture.ts';
import { measureSound } from './measure-sound.ts';
import { measureVideo } from './measure-video.ts';

export interface Measures {
  width?: number;
  height?: number;
  /** In seconds. */
  duration?: number;
}

/** Reads a part of a file. At the end of the file, the part may be shorter. */
export type ReadAt = (position: number, length: number) => Promise<Buffer>;

/** Width, height and duration from the content of the file. Empty if the file does not contain them. */
export async function measure(path: string, mime: string): Promise<Measures> {
  const read = { image: measurePicture, video: measureVideo, audio: measureSound }[mime.split('/')[0] ?? ''];
  if (!read) return {};
  const file = await open(path);
  try {
    const { size } = await file.stat();
    return await read(async (position, length) => {
      const { buffer, bytesRead } = await file.read(Buffer.alloc(Math.min(length, size)), 0, undefined, position);
      return buffer.subarray(0, bytesRead);
    }, size);
  } catch (error) {
    if (error instanceof RangeError) return {}; // a damaged or cut-off file
    throw error;
  } finally {
    await file.close();
  }
}
