import { useEffect, useRef, useState } from 'react';
import { readVideoPosition, storeVideoPosition } from './video-position';

const START_DELAY_MS = 40;
const SAVED_EVERY_S = 2;

interface Film {
  /** The position is remembered under this address. */
  address: string;
  /** The address that is played now: a copy on this device, or another address after a failure. */
  url: string;
  /** In seconds, from the message. */
  knownLength?: number;
}

/** Plays a video from its last position, and remembers the new one. */
export function useVideoPlayer({ address, url, knownLength = 0 }: Film) {
  const video = useRef<HTMLVideoElement>(null);
  const [isPlaying, setIsPlaying] = useState(false);
  const [isReady, setIsReady] = useState(false);
  const [isDry, setIsDry] = useState(false);
  const [time, setTime] = useState(0);
  const [length, setLength] = useState(knownLength);
  const savedTime = useRef(0);
  /** False after a pause. Another address of the video then does not start by itself. */
  const isWanted = useRef(true);

  const play = (element: HTMLVideoElement) => {
    isWanted.current = true;
    element.play().then(
      () => setIsPlaying(true),
      () => setIsPlaying(false), // The browser may refuse to play before the user presses.
    );
  };
  useEffect(() => {
    const element = video.current;
    if (!element || !isWanted.current) return;
    const timer = setTimeout(() => play(element), START_DELAY_MS);
    return () => clearTimeout(timer);
  }, [url]);

  useEffect(() => {
    const element = video.current;
    return () => {
      // Without this, a closed video would continue to load.
      if (!element || element.isConnected) return;
      element.removeAttribute('src');
      element.load();
    };
  }, []);

  const save = (seconds: number) => {
    savedTime.current = seconds;
    storeVideoPosition(address, seconds);
  };

  const seek = (seconds: number) => {
    const element = video.current;
    if (!element || length === 0) return;
    element.currentTime = Math.max(0, Math.min(length, seconds));
    setTime(element.currentTime);
  };

  return {
    video,
    isPlaying,
    isReady,
    /** Whether the user waits for the first or the next part of the video. */
    isWaiting: !isReady || (isPlaying && isDry),
    time,
    length,
    seek,

    toggle: () => {
      if (video.current?.paused) play(video.current);
      else video.current?.pause();
    },

    /** A video that has failed starts as soon as it is loaded again. */
    play: () => {
      if (video.current) play(video.current);
    },

    /** Also keeps a video silent that has failed and will be loaded again. It is not playing, so it tells of no pause. */
    pause: () => {
      isWanted.current = false;
      video.current?.pause();
    },

    /** Seeks relative to the present position, and remembers the new position at once. */
    seekBy: (seconds: number) => {
      seek((video.current?.currentTime ?? 0) + seconds);
      if (video.current) save(video.current.currentTime);
    },

    /** Called when the file cannot be shown. */
    giveUp: () => setIsReady(false),

    events: {
      onLoadedMetadata: () => {
        const element = video.current;
        if (!element) return;
        const ownLength = Number.isFinite(element.duration) ? element.duration : length;
        const left = readVideoPosition(address);
        setLength(ownLength);
        setIsReady(true);
        if (left === 0 || left >= ownLength - 1) return;
        element.currentTime = left;
        savedTime.current = left;
        setTime(left);
      },
      onTimeUpdate: () => {
        const { currentTime = 0, ended = false } = video.current ?? {};
        setTime(currentTime);
        if (!ended && currentTime > 0 && Math.abs(currentTime - savedTime.current) >= SAVED_EVERY_S) save(currentTime);
      },
      onPlay: () => {
        isWanted.current = true;
        setIsPlaying(true);
      },
      onWaiting: () => setIsDry(true),
      onPlaying: () => setIsDry(false),
      onPause: () => {
        // Some browsers pause a file that fails. The user has not.
        if (!video.current?.error) isWanted.current = false;
        setIsPlaying(false);
      },
      onEnded: () => {
        setIsPlaying(false);
        save(0);
      },
    },
  };
}
