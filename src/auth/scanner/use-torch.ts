import { useState } from 'react';
import { setTorch } from '../../platform/browser/camera';

/** The light of a camera. It goes out when the track ends. */
export function useTorch(track: MediaStreamTrack | null): { isOn: boolean; toggle: () => Promise<void> } {
  const [litTrack, setLitTrack] = useState<MediaStreamTrack | null>(null);
  const [isChanging, setIsChanging] = useState(false);
  const isOn = track !== null && litTrack === track;

  const toggle = async () => {
    if (!track || isChanging) return;
    setIsChanging(true);
    setLitTrack(isOn ? null : track);
    try {
      await setTorch(track, !isOn);
    } catch {
      setLitTrack(litTrack); // This camera has no light.
    } finally {
      setIsChanging(false);
    }
  };

  return { isOn, toggle };
}
