/** Records a stream whole: neither its first nor its last moment is lost. */

/** Small pieces, so that little is at stake when the page gets into trouble. */
const PIECE_MS = 250;

export interface StreamRecording {
  /** Everything that was recorded; empty when nothing was. */
  stop: () => Promise<Blob>;
  /** Ends it and drops what was recorded. */
  cancel: () => void;
}

export interface RecordingFormat {
  /** The first one that the browser can write is taken. */
  types: readonly string[];
  fallbackType: string;
  audioBitsPerSecond: number;
  videoBitsPerSecond?: number;
  onError?: () => void;
}

/** Resolves once the recorder runs. */
export async function recordStream(
  stream: MediaStream,
  { types, fallbackType, onError, ...bitRates }: RecordingFormat,
): Promise<StreamRecording> {
  const mimeType = types.find((type) => MediaRecorder.isTypeSupported(type));
  const recorder = new MediaRecorder(stream, { mimeType, ...bitRates });
  let pieces: Blob[] = [];
  recorder.ondataavailable = ({ data }) => {
    if (data.size > 0) pieces.push(data);
  };
  recorder.onerror = () => onError?.();
  const hasStarted = new Promise((resolve) => recorder.addEventListener('start', resolve, { once: true }));
  recorder.start(PIECE_MS);
  await hasStarted;

  const join = () => new Blob(pieces, { type: recorder.mimeType || pieces[0]?.type || mimeType || fallbackType });
  return {
    stop: () =>
      new Promise((resolve) => {
        // It ends by itself when the device is taken away.
        if (recorder.state === 'inactive') {
          resolve(join());
          return;
        }
        recorder.onstop = () => resolve(join());
        recorder.stop();
      }),
    cancel: () => {
      recorder.ondataavailable = null;
      recorder.onerror = null;
      pieces = [];
      if (recorder.state !== 'inactive') recorder.stop();
    },
  };
}

export const stopTracks = (stream: MediaStream | null | undefined): void =>
  stream?.getTracks().forEach((track) => track.stop());
