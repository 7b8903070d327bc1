import {
  BlobSource,
  BufferTarget,
  EncodedAudioPacketSource,
  EncodedPacketSink,
  Input,
  Output,
  WEBM,
  WebMOutputFormat,
} from 'mediabunny';

/**
 * Gives recorded sound its length and an index, so that players can wind it. The sound is copied as it is. Resolves with
 * null if there is none.
 */
export async function makeSeekable(recorded: Blob): Promise<Blob | null> {
  const input = new Input({ source: new BlobSource(recorded), formats: [WEBM] });
  const track = await input.getPrimaryAudioTrack();
  const decoderConfig = await track?.getDecoderConfig();
  if (!track?.codec || !decoderConfig) return null;

  const target = new BufferTarget();
  const output = new Output({ format: new WebMOutputFormat(), target });
  const sound = new EncodedAudioPacketSource(track.codec);
  output.addAudioTrack(sound);
  await output.start();
  // A recording may begin a little before or after 0, and files must not begin before it.
  const start = await track.getFirstTimestamp();
  for await (const packet of new EncodedPacketSink(track).packets()) {
    await sound.add(packet.clone({ timestamp: packet.timestamp - start }), { decoderConfig });
  }
  await output.finalize();
  return target.buffer && new Blob([target.buffer], { type: recorded.type });
}
