/*
 * Finds the duration of a recording from its headers, without decoding the sound. The first bytes
 * select the container; WebM and MP4 go to the video measuring code, and whatever is not
 * recognised is tried as MP3. Ogg also needs the end of the file, where the last page holds the
 * total.
 */
import type { Measures, ReadAt } from './measure.ts';
import { isWebm, measureMp4, measureWebm } from './measure-video.ts';

const OGG_TAIL_LENGTH = 128 * 1024;

/** Measures the duration of a recording. */
export async function measureSound(readAt: ReadAt, size: number): Promise<Measures> {
  const head = await readAt(0, 64 * 1024);
  const starts = (text: string, at = 0) => head.toString('latin1', at, at + text.length) === text;
  if (isWebm(head)) return measureWebm(readAt, size);
  if (starts('ftyp', 4)) return measureMp4(readAt);
  if (starts('OggS')) return measureOgg(head, await readAt(Math.max(0, size - OGG_TAIL_LENGTH), OGG_TAIL_LENGTH));
  // Assumes a 44-byte header. The number at 28 is bytes per second: 176,444 bytes at 88,200 give 2
  // seconds.
  if (starts('RIFF') && starts('WAVE', 8)) return { duration: (size - 44) / head.readUInt32LE(28) };
  return measureMp3(readAt, size);
}

/** Ogg: each page contains the number of samples up to its end. */
function measureOgg(head: Buffer, tail: Buffer): Measures {
  const samples = Number(tail.readBigInt64LE(tail.lastIndexOf('OggS') + 6));
  const opus = head.indexOf('OpusHead');
  // Opus positions always count at 48 kHz and include the samples to skip at the start: (96,312 −
  // 312) / 48,000 is 2 seconds.
  if (opus >= 0) return { duration: (samples - head.readUInt16LE(opus + 10)) / 48_000 };
  const vorbis = head.indexOf('\u0001vorbis', 0, 'latin1');
  return vorbis >= 0 ? { duration: samples / head.readUInt32LE(vorbis + 12) } : {};
}

const LAYER_3 = 0b01;
const MPEG_1 = 0b11;
const RATES = [44_100, 48_000, 32_000];
/** Layer 3, in kilobits per second. */
const BIT_RATES = {
  mpeg1: [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
  mpeg2: [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
};

/** MP3: all frames have the same duration. If the bit rate varies, the first frame contains their number. */
async function measureMp3(readAt: ReadAt, size: number): Promise<Measures> {
  const tag = await readAt(0, 10);
  const start = tag.toString('latin1', 0, 3) === 'ID3' ? 10 + readTagLength(tag) : 0;
  const frame = await readAt(start, 256);
  const [sync, format, rates] = [frame.readUInt8(0), frame.readUInt8(1), frame.readUInt8(2)];
  if (sync !== 0xff || format < 0xe0 || ((format >> 1) & 3) !== LAYER_3) return {};

  const version = (format >> 3) & 3;
  const isMpeg1 = version === MPEG_1;
  // The table holds the MPEG-1 rates. Version 2 halves them and version 0 quarters them, so 44,100
  // becomes 22,050 or 11,025.
  const rate = (RATES[(rates >> 2) & 3] ?? 0) / ({ 3: 1, 2: 2, 0: 4 }[version] ?? 1);
  const counted = ['Xing', 'Info'].map((name) => frame.indexOf(name)).find((at) => at > 0);
  // The lowest flag bit says whether the frame count is present.
  if (counted && frame.readUInt8(counted + 7) & 1) {
    return { duration: (frame.readUInt32BE(counted + 8) * (isMpeg1 ? 1152 : 576)) / rate };
  }
  const bitRate = BIT_RATES[isMpeg1 ? 'mpeg1' : 'mpeg2'][rates >> 4];
  // Without a frame count, a constant bit rate is assumed. One kilobit is 125 bytes, so 320,000
  // bytes at 128 kbit/s last 20 seconds. The rate indexes 0 and 15 give no duration.
  return bitRate ? { duration: (size - start) / (bitRate * 125) } : {};
}

/** Each byte contains seven bits of the number. */
const readTagLength = (tag: Buffer): number => [6, 7, 8, 9].reduce((length, at) => length * 128 + tag.readUInt8(at), 0);
