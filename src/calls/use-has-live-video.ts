/*
 * Tells React whether a stream has a live, unmuted video track, and makes it check again when
 * tracks are added, removed, muted, unmuted or ended.
 */
import { useCallback, useSyncExternalStore } from 'react';

/** Whether a stream has a running video. */
export function useHasLiveVideo(stream: MediaStream | null): boolean {
  // Memoized so that React subscribes anew only for another stream, not after each render.
  const subscribe = useCallback((onChange: () => void) => (stream ? watchVideo(stream, onChange) : () => {}), [stream]);
  return useSyncExternalStore(
    subscribe,
    () => stream?.getVideoTracks().some((track) => track.readyState === 'live' && !track.muted) ?? false,
  );
}

function watchVideo(stream: MediaStream, onChange: () => void): () => void {
  const watch = new AbortController();
  const { signal } = watch;
  const watchTracks = () => {
    for (const track of stream.getVideoTracks()) {
      // Adding the same listener again has no effect.
      for (const event of ['mute', 'unmute', 'ended']) track.addEventListener(event, onChange, { signal });
    }
  };
  const handleTracks = () => {
    // A track that joined later needs its own listeners too.
    watchTracks();
    onChange();
  };
  for (const event of ['addtrack', 'removetrack']) stream.addEventListener(event, handleTracks, { signal });
  watchTracks();
  return () => watch.abort();
}
