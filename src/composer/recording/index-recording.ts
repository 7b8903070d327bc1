import { pause } from '../../platform/browser/pause';

/** No user waits longer for a recording to be windable. */
const LIMIT_MS = 5000;

/**
 * Call this when a recording starts. Firefox writes WebM without a length and an index, so nobody could wind the sound
 * or play the film again. The code that adds both loads during the recording. Without it, the recording stays as it is.
 */
export function prepareIndexing(): (recorded: Blob) => Promise<Blob> {
  if (!/firefox\//i.test(navigator.userAgent)) return async (recorded) => recorded;
  const loading = import('./seekable-webm').catch(() => null);
  const addIndex = async (recorded: Blob) => (await (await loading)?.makeSeekable(recorded)) ?? recorded;
  return (recorded) => {
    if (!recorded.type.includes('webm') || recorded.size === 0) return Promise.resolve(recorded);
    const limit = pause(LIMIT_MS).then(() => recorded);
    return Promise.race([addIndex(recorded).catch(() => recorded), limit]);
  };
}
