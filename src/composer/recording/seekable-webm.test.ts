/*
 * Checks `makeSeekable` by a round trip in memory: `record` writes a WebM file from invented
 * packets, `makeSeekable` rewrites it, and `read` opens the result again. The first byte of a
 * packet is its frame number, so a lost, repeated or reordered packet changes `contents`. The
 * packets hold no real sound or picture, which is enough because they are copied and not decoded.
 */
import {
  BlobSource,
  BufferTarget,
  EncodedAudioPacketSource,
  EncodedPacket,
  EncodedPacketSink,
  EncodedVideoPacketSource,
  Input,
  Output,
  WEBM,
  WebMOutputFormat,
} from 'mediabunny';
import { expect, test } from 'vitest';
import { makeSeekable } from './seekable-webm';

/** The index of a WebM file begins with these bytes. */
const INDEX = Buffer.from('1c53bb6b', 'hex');
const SOUND = { codec: 'opus', numberOfChannels: 1, sampleRate: 48_000 };
const PICTURE = { codec: 'vp8', codedWidth: 720, codedHeight: 720 };

/** Writes a file as Firefox does: without a length and an index, and beginning a little after 0. */
async function record(seconds: number, { withPicture = false } = {}): Promise<Blob> {
  const target = new BufferTarget();
  const output = new Output({ format: new WebMOutputFormat({ appendOnly: true }), target });
  const sound = new EncodedAudioPacketSource('opus');
  const picture = new EncodedVideoPacketSource('vp8');
  if (withPicture) output.addVideoTrack(picture);
  output.addAudioTrack(sound);
  await output.start();
  for (let frame = 0; frame < seconds * 10; frame += 1) {
    // The offset 0.2 must disappear in the copy. With a picture, the tracks begin at 0.2 and 0.25
    // and are moved together to 0 and 0.05, so the sound keeps its distance. Sound alone moves
    // from 0.25 to 0.
    const time = 0.2 + frame / 10;
    // A byte holds numbers up to 255, so frames stay distinct only in recordings of up to 25.6
    // seconds.
    const content = Uint8Array.from([frame, 1, 2, 3]);
    if (withPicture) {
      const type = frame % 20 === 0 ? 'key' : 'delta';
      await picture.add(new EncodedPacket(content, type, time, 0.1), { decoderConfig: PICTURE });
    }
    await sound.add(new EncodedPacket(content, 'key', time + 0.05, 0.1), { decoderConfig: SOUND });
  }
  await output.finalize();
  const file = Buffer.from(target.buffer ?? new ArrayBuffer(0));
  // Cuts off the index and what follows it.
  return new Blob([file.subarray(0, file.lastIndexOf(INDEX))], { type: 'video/webm' });
}

/** The first moment and the contents of each track, and the length that the file names. */
async function read(file: Blob) {
  const input = new Input({ source: new BlobSource(file), formats: [WEBM] });
  const tracks = await Promise.all(
    (await input.getTracks()).map(async (track) => {
      const contents: (number | undefined)[] = [];
      for await (const { data } of new EncodedPacketSink(track).packets()) contents.push(data[0]);
      return { kind: track.type, start: await track.getFirstTimestamp(), contents };
    }),
  );
  return { tracks, length: await input.getDurationFromMetadata() };
}

const hasIndex = async (file: Blob) => Buffer.from(await file.arrayBuffer()).includes(INDEX);

test.each([
  { what: 'a voice message', withPicture: false },
  { what: 'a video note', withPicture: true },
])('$what gets a length and an index, and keeps all that was recorded', async ({ withPicture }) => {
  const recorded = await record(6, { withPicture });
  // Shows that the recording really lacks both, as otherwise the checks below would prove nothing.
  expect([(await read(recorded)).length, await hasIndex(recorded)]).toEqual([null, false]);

  const seekable = await makeSeekable(recorded);
  const { tracks, length } = await read(seekable);
  const contents = Array.from({ length: 60 }, (_, frame) => frame);
  const sound = { kind: 'audio', start: withPicture ? 0.05 : 0, contents };
  expect(tracks).toEqual(withPicture ? [{ kind: 'video', start: 0, contents }, sound] : [sound]);
  // With 0 digits, `closeTo` accepts a difference below 0.5. With a picture, the last sound ends
  // at 5.9 + 0.05 + 0.1 = 6.05.
  expect([length, await hasIndex(seekable), seekable.type]).toEqual([expect.closeTo(6, 0), true, 'video/webm']);
});

test('a file without a recording is refused', async () => {
  await expect(makeSeekable(new Blob(['…'], { type: 'video/webm' }))).rejects.toThrow();
});
