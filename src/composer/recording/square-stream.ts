import { canReadCanvas } from '../../platform/browser/canvas';

const SIZE = 720;
const FRAMES_PER_SECOND = 30;

export interface SquareStream {
  stream: MediaStream;
  /** False when the browser cannot film the square video. Then the camera's own picture is recorded. */
  isDrawn: boolean;
  /** Stops the drawing. The camera stays open. */
  stop: () => void;
}

/**
 * The middle of the camera's picture as a square video, with the camera's sound. The source is the preview, so that the
 * camera can change during a recording.
 */
export function cropToSquareStream(preview: HTMLVideoElement, camera: MediaStream): SquareStream {
  const canvas = document.createElement('canvas');
  canvas.width = SIZE;
  canvas.height = SIZE;
  const context = canvas.getContext('2d', { alpha: false });
  if (!context || typeof canvas.captureStream !== 'function' || !canReadCanvas()) {
    return { stream: camera, isDrawn: false, stop: () => {} };
  }

  context.fillStyle = '#101418';
  context.fillRect(0, 0, SIZE, SIZE);
  let frame = 0;
  const draw = () => {
    frame = requestAnimationFrame(draw);
    const { videoWidth, videoHeight } = preview;
    const side = Math.min(videoWidth, videoHeight);
    if (side === 0 || preview.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) return;
    context.drawImage(preview, (videoWidth - side) / 2, (videoHeight - side) / 2, side, side, 0, 0, SIZE, SIZE);
  };
  draw();

  const film = canvas.captureStream(FRAMES_PER_SECOND);
  return {
    stream: new MediaStream([...film.getVideoTracks(), ...camera.getAudioTracks()]),
    isDrawn: true,
    stop: () => {
      cancelAnimationFrame(frame);
      film.getVideoTracks().forEach((track) => track.stop());
    },
  };
}
