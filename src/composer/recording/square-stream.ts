const SIZE = 720;
const FRAMES_PER_SECOND = 30;

export interface SquareStream {
  stream: MediaStream;
  /** False where the browser cannot draw one: the picture of the camera is recorded as it is. */
  isDrawn: boolean;
  /** Ends the drawing; the camera goes on. */
  stop: () => void;
}

/**
 * The middle of what a camera shows, as a square film with the camera's sound. It is drawn from the preview, so that
 * another camera may take over in the middle of it.
 */
export function cropToSquareStream(preview: HTMLVideoElement, camera: MediaStream): SquareStream {
  const canvas = document.createElement('canvas');
  canvas.width = SIZE;
  canvas.height = SIZE;
  const context = canvas.getContext('2d', { alpha: false });
  if (!context || typeof canvas.captureStream !== 'function') {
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
