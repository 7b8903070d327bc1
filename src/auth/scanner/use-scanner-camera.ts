import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { onAppStateChange } from '../../platform/browser/app-state';
import { type CameraFacing, trackFacingMode } from '../../platform/browser/camera';
import { canReadCanvas } from '../../platform/browser/canvas';
import { checkPermission, mediaPermissionStateFromError } from '../../platform/browser/permissions';
import type { BarcodeFormats } from './barcode-reader';
import { flipScannerCamera, startScannerCamera } from './scanner-camera';

export type CameraStatus = 'starting' | 'active' | 'denied' | 'unavailable' | 'unreadable' | 'stopped';

interface ScannerOptions {
  formats: BarcodeFormats;
  pauseMs: number;
  onDetected: (text: string) => void;
}

interface Scanner {
  video: RefObject<HTMLVideoElement | null>;
  status: CameraStatus;
  /** The running video track. Null while there is none. */
  track: MediaStreamTrack | null;
  /** Whether the camera faces the user. Its picture is shown mirrored, as users expect. */
  isFront: boolean;
  start: () => void;
  stop: () => void;
  flip: () => Promise<void>;
}

interface Wanted {
  facing: CameraFacing;
  /** The settings of the previous camera, when another one is wanted. */
  previous?: MediaTrackSettings;
}

/** A camera that looks for codes from the first rendering of its component until it is stopped. */
export function useScannerCamera({ formats, pauseMs, onDetected }: ScannerOptions): Scanner {
  const video = useRef<HTMLVideoElement>(null);
  const [wanted, setWanted] = useState<Wanted | null>({ facing: 'environment' });
  const [status, setStatus] = useState<CameraStatus>('starting');
  const [track, setTrack] = useState<MediaStreamTrack | null>(null);
  const [facing, setFacing] = useState<CameraFacing>('environment');

  const open = useEffectEvent(async (camera: Wanted, signal: AbortSignal) => {
    if (!video.current) return;
    try {
      const scan = { video: video.current, formats, pauseMs, onDetected, signal };
      const opened = await startScannerCamera({ ...scan, ...camera });
      if (signal.aborted) return;
      setTrack(opened);
      setFacing(trackFacingMode(opened, camera.facing));
      setStatus('active');
    } catch (error) {
      if (!signal.aborted) setStatus(canReadCanvas() ? mediaPermissionStateFromError(error) : 'unreadable');
    }
  });

  useEffect(() => {
    if (!wanted) return;
    const closing = new AbortController();
    void open(wanted, closing.signal);
    return () => closing.abort();
  }, [wanted]);

  const change = (next: Wanted | null) => {
    setTrack(null);
    setStatus(next ? 'starting' : 'stopped');
    setWanted(next);
  };
  // The user may have allowed the camera in the settings in the meantime.
  const handleReturn = useEffectEvent(async () => {
    if ((await checkPermission('camera')) === 'granted') change({ facing });
  });
  useEffect(() => {
    if (status !== 'denied') return;
    return onAppStateChange((isActive) => isActive && void handleReturn());
  }, [status]);

  const flip = async () => {
    const other = facing === 'user' ? 'environment' : 'user';
    try {
      if (!track) throw new Error('No camera runs');
      await flipScannerCamera(track, other);
      setFacing(other);
    } catch {
      change({ facing: other, previous: track?.getSettings() }); // Most devices need a new stream to change the camera.
    }
  };

  return {
    video,
    status,
    track,
    isFront: track !== null && facing === 'user',
    start: () => change({ facing }),
    stop: () => change(null),
    flip,
  };
}
