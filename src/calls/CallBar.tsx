/*
 * Shows a running or ringing call as a narrow bar with the name, the status and the buttons to
 * expand or end it. The session, the duration and the way to start the sound come from the parent,
 * which keeps the audio element mounted while bar and panel change places. Only the flag for
 * blocked sound is read from the store here.
 */
import { useLayoutEffect, useRef } from 'react';
import { isKeyboardInUse } from '../core/user-acts';
import { nameHeir } from '../ui/focus/lost-focus';
import { usePageMark } from '../ui/hooks/use-page-mark';
import { useReturningFocus } from '../ui/layers/use-focus-inside';
import { TCIcon } from '../ui/look/TCIcon';
import { callController } from './call-controller';
import { callStatusText } from './call-status-text';
import { type CallSession, useCallStore } from './call-store';
import { named } from '../ui/controls/named';
import styles from './CallBar.module.css';

interface CallBarProps {
  session: CallSession;
  /**
   * An empty string drops out of the status line together with its dot.
   */
  duration: string;
  /**
   * Browsers may refuse to play sound until the user acts, so this is called straight from a
   * click.
   */
  playAudio: () => void;
  onExpand: () => void;
}

/** A minimized call. The bar takes little space, and the user can end the call here. */
export function CallBar({ session, duration, playAudio, onExpand }: CallBarProps) {
  const bar = useRef<HTMLElement>(null);
  // Offered as the next place for the focus when the keyboard is in use. Otherwise the callback
  // gives null.
  const openButton = useRef<HTMLButtonElement>(null);
  useReturningFocus(bar);
  usePageMark('callBar');
  // The panel may have been opened by a button that no longer exists.
  useLayoutEffect(() => nameHeir(() => (isKeyboardInUse() ? openButton.current : null)), []);
  const isAudioBlocked = useCallStore((state) => state.audioPlaybackBlocked);
  // Picks the label and the action of the red button together: an incoming call is declined, while
  // a call in any other phase, an outgoing one included, is ended. Both must follow the same flag.
  const isRinging = session.phase === 'incoming';
  const endLabel = isRinging ? 'Отклонить' : 'Завершить звонок';
  return (
    <section ref={bar} data-keeps-focus aria-label="Звонок" className={styles.bar}>
      <div className={styles.call}>
        <i className={styles.live} />
        <span className={styles.lines}>
          <b>{session.peer.name}</b>
          <span className={styles.status}>{[callStatusText(session), duration].filter(Boolean).join(' · ')}</span>
        </span>
        <button
          ref={openButton}
          type="button"
          {...named('Развернуть звонок')}
          className={styles.open}
          onClick={onExpand}
        />
      </div>
      {isAudioBlocked && (
        <button type="button" {...named('Включить звук')} className={styles.round} onClick={playAudio}>
          <TCIcon name="speaker" size={18} />
        </button>
      )}
      <button
        type="button"
        data-guarded
        {...named(endLabel)}
        className={styles.end}
        onClick={isRinging ? callController.declineCall : callController.endCall}
      >
        <TCIcon name="hangup" size={18} />
      </button>
    </section>
  );
}
