/** Records a stream completely, including its first and last moment. */

/** Tells why a recording has ended early. What was said before is kept. */
export const MICROPHONE_GONE = 'Микрофон отключился. Запись остановлена.';

/** With short pieces, little is lost when the page fails. */
const PIECE_MS = 250;

export interface StreamRecording {
  /** Ends the recording and returns it. The result is empty when nothing was recorded. */
  stop: () => Promise<Blob>;
  /** Ends the recording and discards it. */
  cancel: () => void;
}

interface RecordingFormat {
  /** The first type that the browser supports is used. */
  types: readonly string[];
  fallbackType: string;
  audioBitsPerSecond: number;
  videoBitsPerSecond?: number;
  onError?: () => void;
}

/** Resolves when the recorder has started. */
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
        // The recorder has already stopped if the device was disconnected.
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
