import { useRef, useState } from 'react';
import { Layer } from '../ui/layers/Layer';
import { CallBar } from './CallBar';
import { CallPanel } from './CallPanel';
import { type CallSession, useCallStore } from './call-store';
import { useRemoteAudio } from './remote-audio';
import { useCallDuration } from './use-call-screen';

/**
 * The call, above everything except the lock screen. It fills the screen, or is a bar while the user reads and writes.
 */
export function CallOverlay() {
  const session = useCallStore((state) => state.session);
  // The key gives each call a new screen.
  return session && <CallScreen key={session.createdAt} session={session} />;
}

function CallScreen({ session }: { session: CallSession }) {
  const isMinimized = useCallStore((state) => state.isMinimized);
  const setIsMinimized = (next: boolean) => useCallStore.setState({ isMinimized: next });
  const [isFitted, setIsFitted] = useState(false);
  const audio = useRef<HTMLAudioElement>(null);
  const playAudio = useRemoteAudio(audio);
  const duration = useCallDuration(session);
  const shown = { session, duration, playAudio };

  return (
    <Layer>
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- a live call has no captions */}
      <audio ref={audio} hidden />
      {isMinimized ? (
        <CallBar {...shown} onExpand={() => setIsMinimized(false)} />
      ) : (
        <CallPanel
          {...shown}
          isFitted={isFitted}
          onFit={() => setIsFitted(!isFitted)}
          onMinimize={() => setIsMinimized(true)}
        />
      )}
    </Layer>
  );
}
