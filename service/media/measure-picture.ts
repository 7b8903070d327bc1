/*
 * Reads the pixel size of a PNG, GIF, WebP or JPEG from the start of the file without decoding the
 * picture. The signature selects the format, and an unknown one gives an empty result. JPEG needs
 * a walk through its segments, where the Exif data decides whether the sides are swapped.
 */
import type { Measures, ReadAt } from './measure.ts';

const HEAD_LENGTH = 512 * 1024;

/** The displayed size of a picture, after applying the camera's rotation. */
export async function measurePicture(readAt: ReadAt): Promise<Measures> {
  const head = await readAt(0, HEAD_LENGTH);
  const text = (start: number, end: number) => head.toString('latin1', start, end);
  if (text(1, 4) === 'PNG') return { width: head.readUInt32BE(16), height: head.readUInt32BE(20) };
  if (text(0, 3) === 'GIF') return { width: head.readUInt16LE(6), height: head.readUInt16LE(8) };
  if (text(8, 12) === 'WEBP') return measureWebp(head, text(12, 16));
  return head.readUInt16BE(0) === 0xffd8 ? measureJpeg(head) : {};
}

function measureWebp(head: Buffer, form: string): Measures {
  // Stored as 24-bit values minus one: 799 means 800 pixels.
  if (form === 'VP8X') return { width: head.readUIntLE(24, 3) + 1, height: head.readUIntLE(27, 3) + 1 };
  if (form === 'VP8L') {
    const bits = head.readUInt32LE(21);
    // Width and height share one 32-bit number with 14 bits each, also minus one.
    return { width: (bits & 0x3fff) + 1, height: ((bits >> 14) & 0x3fff) + 1 };
  }
  // The upper two bits are a scaling hint and not part of the size.
  return { width: head.readUInt16LE(26) & 0x3fff, height: head.readUInt16LE(28) & 0x3fff };
}

function measureJpeg(head: Buffer): Measures {
  let turned = false;
  // A segment's length includes its own two bytes but not the two of the marker. With a length of
  // 16, the segment at 2 is followed by one at 20.
  for (let at = 2; ; at += 2 + head.readUInt16BE(at + 2)) {
    const marker = head.readUInt8(at + 1);
    if (marker === 0xe1) turned ||= isTurned(head.subarray(at + 4, at + 2 + head.readUInt16BE(at + 2)));
    // These three markers lie within the frame range but carry no picture size.
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (!isFrame) continue;
    const [height, width] = [head.readUInt16BE(at + 5), head.readUInt16BE(at + 7)];
    return turned ? { width: height, height: width } : { width, height };
  }
}

const ORIENTATION = 0x0112;

/** Whether width and height must be swapped. This is the case for the orientations 5 to 8. */
function isTurned(exif: Buffer): boolean {
  if (exif.toString('latin1', 0, 4) !== 'Exif') return false;
  // Skips "Exif" and two zero bytes. Offsets inside the data count from here.
  const tiff = exif.subarray(6);
  const little = tiff.toString('latin1', 0, 2) === 'II';
  const short = (at: number) => (little ? tiff.readUInt16LE(at) : tiff.readUInt16BE(at));
  const directory = little ? tiff.readUInt32LE(4) : tiff.readUInt32BE(4);
  for (let entry = 0; entry < short(directory); entry += 1) {
    // A directory is a two-byte count followed by entries of 12 bytes, with the value at byte 8 of
    // each.
    const at = directory + 2 + entry * 12;
    if (short(at) === ORIENTATION) return short(at + 8) >= 5;
  }
  return false;
}
