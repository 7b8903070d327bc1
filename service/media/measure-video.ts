import type { Measures, ReadAt } from './measure.ts';

const MAX_INDEX_LENGTH = 64 * 1024 * 1024;
const WEBM_HEAD_LENGTH = 256 * 1024;
const WEBM_TAIL_LENGTH = 4 * 1024 * 1024;

/** The size and duration of an MP4 or WebM. */
export async function measureVideo(readAt: ReadAt, size: number): Promise<Measures> {
  const start = await readAt(0, 12);
  if (isWebm(start)) return measureWebm(readAt, size);
  return start.toString('latin1', 4, 8) === 'ftyp' ? measureMp4(readAt) : {};
}

export const isWebm = (start: Buffer): boolean => start.readUInt32BE(0) === 0x1a45dfa3;

/** Browser recordings do not contain their duration. The time of the last block is used instead. */
export async function measureWebm(readAt: ReadAt, size: number): Promise<Measures> {
  const { scale, ...found } = readWebmHead(await readAt(0, WEBM_HEAD_LENGTH));
  if (found.duration) return found;
  const ticks = readLastMoment(await readAt(Math.max(0, size - WEBM_TAIL_LENGTH), WEBM_TAIL_LENGTH));
  return ticks ? { ...found, duration: (ticks * scale) / 1e9 } : found;
}

/** MP4 consists of boxes. The "moov" box contains the size and duration, and may be at the very end. */
export async function measureMp4(readAt: ReadAt): Promise<Measures> {
  for (let at = 0; ;) {
    const head = await readAt(at, 16);
    const short = head.readUInt32BE(0);
    const size = short === 1 ? Number(head.readBigUInt64BE(8)) : short;
    if (head.toString('latin1', 4, 8) === 'moov') return readMovie(await readAt(at, Math.min(size, MAX_INDEX_LENGTH)));
    if (size < 8) return {};
    at += size;
  }
}

function readMovie(movie: Buffer): Measures {
  const measures: Measures = {};
  const header = movie.indexOf('mvhd') + 4;
  const long = movie.readUInt8(header) === 1;
  const scale = movie.readUInt32BE(header + (long ? 20 : 12));
  const length = long ? Number(movie.readBigUInt64BE(header + 24)) : movie.readUInt32BE(header + 16);
  if (scale && length) measures.duration = length / scale;

  for (let at = movie.indexOf('tkhd'); at >= 0; at = movie.indexOf('tkhd', at + 4)) {
    const track = at + 4 + (movie.readUInt8(at + 4) === 1 ? 12 : 0);
    const [width, height] = [movie.readUInt16BE(track + 76), movie.readUInt16BE(track + 80)];
    if (!width || !height) continue; // a sound track
    const turned = movie.readInt32BE(track + 40) === 0 && movie.readInt32BE(track + 44) !== 0;
    return { ...measures, width: turned ? height : width, height: turned ? width : height };
  }
  return measures;
}

const SEGMENT = 0x18538067;
const INFO = 0x1549a966;
const TRACKS = 0x1654ae6b;
const TRACK = 0xae;
const VIDEO = 0xe0;
const TIME_SCALE = 0x2ad7b1;
const DURATION = 0x4489;
const WIDTH = 0xb0;
const HEIGHT = 0xba;
const CLUSTER = Buffer.from([0x1f, 0x43, 0xb6, 0x75]);
const CLUSTER_TIME = 0xe7;
const SIMPLE_BLOCK = 0xa3;
const BLOCK_GROUP = 0xa0;
const BLOCK = 0xa1;
const PARENTS = [SEGMENT, INFO, TRACKS, TRACK, VIDEO];

/** WebM consists of nested elements with id, length and content. */
function readWebmHead(head: Buffer): Measures & { scale: number } {
  const found: Measures = {};
  let scale = 1_000_000;
  for (let at = 0; at < head.length - 12;) {
    const id = readNumber(head, at, false);
    const size = readNumber(head, at + id.length, true);
    const content = at + id.length + size.length;
    if (PARENTS.includes(id.value)) {
      at = content;
      continue;
    }
    if (id.value === TIME_SCALE) scale = head.readUIntBE(content, size.value);
    if (id.value === WIDTH) found.width = head.readUIntBE(content, size.value);
    if (id.value === HEIGHT) found.height = head.readUIntBE(content, size.value);
    if (id.value === DURATION) {
      const ticks = size.value === 4 ? head.readFloatBE(content) : head.readDoubleBE(content);
      found.duration = (ticks * scale) / 1e9;
    }
    at = content + size.value;
  }
  return { ...found, scale };
}

/** Finds the time of the last block. Each cluster has a time, and its blocks have offsets from it. */
function readLastMoment(tail: Buffer): number {
  const cluster = tail.lastIndexOf(CLUSTER);
  if (cluster < 0) return 0;
  const size = readNumber(tail, cluster + CLUSTER.length, true);
  let start = 0;
  let last = 0;
  for (let at = cluster + CLUSTER.length + size.length; at < tail.length - 4;) {
    const id = readNumber(tail, at, false);
    const length = readNumber(tail, at + id.length, true);
    const content = at + id.length + length.length;
    if (id.value === CLUSTER_TIME) start = tail.readUIntBE(content, length.value);
    // The block starts with the number of the track.
    if ([SIMPLE_BLOCK, BLOCK].includes(id.value)) last = Math.max(last, tail.readInt16BE(content + 1));
    at = id.value === BLOCK_GROUP ? content : content + length.value;
  }
  return start + last;
}

/** Reads a number whose first set bit shows its length. Ids keep that bit, lengths do not. */
function readNumber(bytes: Buffer, at: number, masked: boolean): { value: number; length: number } {
  const first = bytes.readUInt8(at);
  const length = Math.clz32(first) - 23;
  if (length > 8) throw new RangeError('no element');
  let value = masked ? first & (0xff >> length) : first;
  for (let index = 1; index < length; index += 1) value = value * 256 + bytes.readUInt8(at + index);
  return { value, length };
}
