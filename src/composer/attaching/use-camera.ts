import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type CameraFacing, cameraConstraints, trackFacingMode } from '../../platform/browser/camera';
import { mediaPermissionStateFromError } from '../../platform/browser/permissions';

/** The requested camera. After a change of camera, this includes the settings of the previous one. */
interface CameraRequest {
  facing: CameraFacing;
  previous?: MediaTrackSettings;
}

/**
 * The browser's camera with a preview. It opens with the screen, opens again after a change of camera, and is released
 * with the screen.
 */
export function useCamera() {
  const preview = useRef<HTMLVideoElement>(null);
  const [request, setRequest] = useState<CameraRequest>({ facing: 'user' });
  const [isReady, setIsReady] = useState(false);
  const [error, setError] = useState('');
  const shown = useRef<{ stream: MediaStream; facing: CameraFacing }>(null);

  const showStream = useEffectEvent((stream: MediaStream) => {
    const facing = trackFacingMode(stream.getVideoTracks()[0], request.facing);
    shown.current = { stream, facing };
    const video = preview.current;
    if (!video) return;
    video.srcObject = stream;
    video.onloadeddata = () => setIsReady(true);
    video.play().catch(() => {
      // The preview then stands still, but the user can still take the photo.
    });
  });

  useEffect(() => {
    let isCurrent = true;
    let opened: MediaStream | undefined;
    void openCamera(request).then(
      (stream) => {
        opened = stream;
        if (isCurrent) showStream(stream);
        else stopTracks(stream);
      },
      (failure: unknown) => {
        if (isCurrent) setError(describeFailure(failure));
      },
    );
    return () => {
      isCurrent = false;
      stopTracks(opened);
    };
  }, [request]);

  const open = (next: CameraRequest) => {
    setIsReady(false);
    setError('');
    setRequest(next);
  };
  const switchCamera = () => {
    if (!shown.current || !isReady) return;
    const { stream, facing } = shown.current;
    const previous = stream.getVideoTracks()[0]?.getSettings();
    open({ facing: facing === 'user' ? 'environment' : 'user', previous });
  };
  /** Opens the last used camera again. */
  const retry = () => open({ facing: shown.current?.facing ?? 'user' });

  // The picture gives way to an error, which could not be read over it.
  return { preview, isReady: isReady && !error, error, setError, switchCamera, retry };
}

async function openCamera({ facing, previous }: CameraRequest): Promise<MediaStream> {
  const camera = await cameraConstraints(facing, previous);
  const video = { width: { ideal: 1920 }, height: { ideal: 1080 }, ...camera };
  return navigator.mediaDevices.getUserMedia({ video });
}

function describeFailure(failure: unknown): string {
  if ((failure as Error | null)?.message === 'single_camera') {
    return 'На устройстве доступна только одна камера. Нажмите «Повторить», чтобы открыть её.';
  }
  return mediaPermissionStateFromError(failure) === 'denied'
    ? 'Разрешите доступ к камере в настройках браузера.'
    : 'Не удалось открыть камеру. Проверьте подключение и доступ к ней.';
}

const stopTracks = (stream: MediaStream | undefined): void => stream?.getTracks().forEach((track) => track.stop());
