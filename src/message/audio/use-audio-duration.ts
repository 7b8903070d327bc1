import { useEffect, useState } from 'react';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import { isNativeLocalUrl } from '../../platform/phone/file-addresses';
import { runWhenIdle } from '../../platform/browser/idle';
import { rememberNewest } from './newest-entries';

const MAX_DURATIONS = 300;

const audioDurationCache = new Map<string, number>();
const audioDurationProbes = new Map<string, Promise<number>>();

/** The length of a recording in seconds; 0 while it is unknown. If no length is given, it is read from the file. */
export function useAudioDuration(address: string, knownDuration = 0): number {
  const [probed, setProbed] = useState({ address: '', duration: 0 });

  useEffect(() => {
    if (knownDuration > 0 || !address || isNativeLocalUrl(address) || audioDurationCache.has(address)) return;
    let isCurrent = true;
    void probeDuration(address).then((duration) => {
      if (isCurrent && duration > 0) setProbed({ address, duration });
    });
    return () => {
      isCurrent = false;
    };
  }, [address, knownDuration]);

  if (knownDuration > 0) return knownDuration;
  return audioDurationCache.get(address) ?? (probed.address === address ? probed.duration : 0);
}

/** Several views of the same recording share one request. */
function probeDuration(address: string): Promise<number> {
  const running = audioDurationProbes.get(address);
  if (running) return running;
  const probe = readDuration(address).then((duration) => {
    audioDurationProbes.delete(address);
    if (duration > 0) rememberNewest(audioDurationCache, address, duration, MAX_DURATIONS);
    return duration;
  });
  audioDurationProbes.set(address, probe);
  return probe;
}

async function readDuration(address: string): Promise<number> {
  await new Promise<void>((resolve) => runWhenIdle(resolve, 900, 120));
  const audio = new Audio();
  audio.preload = 'metadata';
  const duration = await new Promise<number>((resolve) => {
    audio.onloadedmetadata = () => resolve(audio.duration);
    audio.onerror = () => resolve(0);
    audio.src = usableMediaSrc(address);
  });
  audio.onloadedmetadata = null;
  audio.onerror = null;
  // Without this the browser would continue the download.
  audio.removeAttribute('src');
  audio.load();
  return Number.isFinite(duration) ? duration : 0;
}
