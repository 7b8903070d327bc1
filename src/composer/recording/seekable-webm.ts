import {
  BlobSource,
  BufferTarget,
  EncodedAudioPacketSource,
  type EncodedPacket,
  EncodedPacketSink,
  EncodedVideoPacketSource,
  Input,
  type InputTrack,
  Output,
  WEBM,
  WebMOutputFormat,
} from 'mediabunny';

/**
 * Gives a recording its length and an index, so that players can wind it. Sound and picture are copied as they are.
 * Fails if they cannot be read.
 */
export async function makeSeekable(recorded: Blob): Promise<Blob> {
  const input = new Input({ source: new BlobSource(recorded), formats: [WEBM] });
  const target = new BufferTarget();
  const output = new Output({ format: new WebMOutputFormat(), target });
  const tracks = await input.getTracks();
  const copies = await Promise.all(tracks.map(async (track) => ({ track, add: await addTrack(output, track) })));
  await output.start();
  // A recording may begin a little before or after 0, and files must not begin before it.
  const start = await input.getFirstTimestamp();
  // The file holds sound and picture in turns, so both are copied at the same time.
  await Promise.all(
    copies.map(async ({ track, add }) => {
      for await (const packet of new EncodedPacketSink(track).packets()) {
        await add(packet.clone({ timestamp: packet.timestamp - start }));
      }
    }),
  );
  await output.finalize();
  if (!target.buffer) throw new Error('no_file');
  return new Blob([target.buffer], { type: recorded.type });
}

/** Adds a track of the same kind. The returned function fills it. */
async function addTrack(output: Output, track: InputTrack): Promise<(packet: EncodedPacket) => Promise<void>> {
  if (track.isVideoTrack()) {
    const [codec, decoderConfig] = [await track.getCodec(), await track.getDecoderConfig()];
    if (!codec || !decoderConfig) throw new Error('unknown_picture');
    const picture = new EncodedVideoPacketSource(codec);
    output.addVideoTrack(picture);
    return (packet) => picture.add(packet, { decoderConfig });
  }
  if (track.isAudioTrack()) {
    const [codec, decoderConfig] = [await track.getCodec(), await track.getDecoderConfig()];
    if (!codec || !decoderConfig) throw new Error('unknown_sound');
    const sound = new EncodedAudioPacketSource(codec);
    output.addAudioTrack(sound);
    return (packet) => sound.add(packet, { decoderConfig });
  }
  throw new Error('unknown_track');
}
