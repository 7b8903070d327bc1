/*
 * Plays the first audio track of the stored remote stream through an audio element. For each
 * element and track pair the hook starts a player, which gives the element the stream and volume
 * of a chain built from the track. The player tries to play at once and again when the track
 * unmutes or metadata loads, and reports to `callController` whether playback was blocked.
 */
import { type RefObject, useEffect, useRef } from 'react';
import { isAndroidApp } from '../platform/app-kind';
import { callController } from './call-controller';
import { useCallStore } from './call-store';
import { createRemoteAudioChain } from './remote-audio-chain';

/** Plays the other person's sound. If the browser refuses, call the returned function after a press. */
export function useRemoteAudio(element: RefObject<HTMLAudioElement | null>): () => void {
  const track = useCallStore(({ remoteStream }) => remoteStream?.getAudioTracks()[0]);
  const player = useRef<RemoteCallAudio | null>(null);

  useEffect(() => {
    const audio = element.current;
    if (!audio || !track) return;
    const playing = playRemoteCallAudio(audio, track);
    player.current = playing;
    return () => {
      player.current = null;
      playing.stop();
    };
  }, [element, track]);

  return () => player.current?.play();
}

interface RemoteCallAudio {
  play: () => void;
  stop: () => void;
}

function playRemoteCallAudio(element: HTMLAudioElement, track: MediaStreamTrack): RemoteCallAudio {
  const chain = createRemoteAudioChain(track, isAndroidApp());
  let isStopped = false;
  const play = async () => {
    // Both promises must succeed to count as unblocked. An AbortError gives false too, because an
    // interrupted `play()` is no refusal.
    const isBlocked = await Promise.all([element.play(), chain.resume()]).then(
      () => false,
      (error: Error) => error.name !== 'AbortError' && true,
    );
    if (!isStopped) callController.markAudioPlaybackBlocked(isBlocked);
  };

  Object.assign(element, { srcObject: chain.stream, volume: chain.volume, muted: false });
  track.addEventListener('unmute', play);
  element.addEventListener('loadedmetadata', play);
  void play();
  return {
    play: () => void play(),
    stop: () => {
      // Set before `pause()`, which can reject a pending `play()`; its late result must not be
      // reported.
      isStopped = true;
      track.removeEventListener('unmute', play);
      element.removeEventListener('loadedmetadata', play);
      element.pause();
      element.srcObject = null;
      chain.dispose();
    },
  };
}
