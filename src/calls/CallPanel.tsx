import { type RefObject, useEffect, useEffectEvent, useId, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useLockStore } from '../auth/lock/lock-store';
import { wasMouseLast } from '../core/user-acts';
import { cn } from '../ui/cn';
import { IconBtn } from '../ui/controls/IconBtn';
import { isFocusFromMouse, nameHeir, titleOf } from '../ui/focus/lost-focus';
import { isWriting } from '../ui/is-writing';
import { useCover } from '../ui/layers/covers';
import { useDismissKeys } from '../ui/layers/use-dismiss-keys';
import { useKeptFocus, useReturningFocus } from '../ui/layers/use-focus-inside';
import { TCIcon } from '../ui/look/TCIcon';
import { CallControls, IncomingCallControls } from './CallControls';
import { CallDevicePicker } from './CallDevicePicker';
import { CallIdentity } from './CallIdentity';
import { CallVideo } from './CallVideo';
import { type CallSession, isCallSessionOver, useCallStore } from './call-store';
import { OwnVideo } from './OwnVideo';
import { useCallAction } from './use-call-screen';
import { useHasLiveVideo } from './use-has-live-video';
import styles from './CallPanel.module.css';

interface CallPanelProps {
  session: CallSession;
  duration: string;
  playAudio: () => void;
  /** Shows the whole video of the other person, with bars beside it. Otherwise the video is cut to fill the panel. */
  isFitted: boolean;
  onFit: () => void;
  onMinimize: () => void;
}

/** The call in full size: the other person, the state and all controls. */
export function CallPanel({ session, duration, playAudio, isFitted, onFit, onMinimize }: CallPanelProps) {
  const panel = useRef<HTMLDivElement>(null);
  const nothing = useRef(null);
  // Not in PanelKeys: after each lock, it would take the lock for the opener of the panel.
  useReturningFocus(panel);
  const isOver = isCallSessionOver(session);
  // Whoever is writing while a small call ends goes on below the panel.
  const [leavesFocus] = useState(() => isOver && isWritingNow());
  const [nameId, statusId] = [useId(), useId()];
  const [isPickerOpen, setIsPickerOpen] = useState(false);
  const { remoteStream, remoteCameraEnabled, audioPlaybackBlocked, reset } = useCallStore();
  const hasRemoteVideo = useHasLiveVideo(remoteStream);
  const isLocked = useLockStore(({ locked }) => locked);
  const action = useCallAction();

  const isRinging = session.phase === 'incoming';
  const [hasRung] = useState(isRinging);
  const isVideo = session.kind === 'video' && !isOver;
  const showsRemote = isVideo && remoteCameraEnabled && hasRemoteVideo;
  const isPicking = isPickerOpen && !isRinging && !isOver;
  // Why a call could not be placed stands in a message that stays longer than this panel.
  const error = session.endReason === 'unavailable' ? '' : (session.error ?? action.error);
  const close = isOver ? reset : onMinimize;
  // Whoever is being called must see the buttons for it.
  useCover(null, close, { enabled: !isRinging });

  return (
    <div className={styles.backdrop} data-keeps-focus={isOver || undefined}>
      <div
        ref={panel}
        role="dialog"
        aria-modal={!leavesFocus}
        aria-labelledby={nameId}
        aria-describedby={statusId}
        tabIndex={-1}
        className={cn(
          styles.panel,
          isVideo && session.connectedAt !== null && styles.wide,
          showsRemote && styles.video,
        )}
      >
        {isVideo && (
          <CallVideo
            stream={remoteStream}
            label="Видео собеседника"
            className={cn(styles.remote, isFitted && styles.fitted)}
            hidden={!showsRemote}
            pictureInPicture={showsRemote}
          />
        )}
        <header className={styles.head}>
          <span>
            <b>Таво.Чат</b> <span>{session.kind === 'video' ? '· Видеозвонок' : '· Звонок'}</span>
          </span>
          <span>
            {isVideo && (
              <IconBtn
                icon="maximize"
                size={18}
                title={isFitted ? 'Заполнить экран' : 'Показать весь кадр'}
                onClick={onFit}
              />
            )}
            {isOver ? (
              <IconBtn icon="close" size={18} title="Закрыть" onClick={close} />
            ) : (
              <IconBtn icon="minimize" size={18} title="Свернуть звонок" onClick={close} />
            )}
          </span>
        </header>
        <CallIdentity
          session={session}
          duration={duration}
          nameId={nameId}
          statusId={statusId}
          isOverVideo={showsRemote}
          isSmall={isPicking}
        />
        {isVideo && <OwnVideo isLarge={showsRemote} />}
        <footer className={styles.foot}>
          {isPicking && <CallDevicePicker action={action} onClose={() => setIsPickerOpen(false)} />}
          {error && (
            <p role="alert" className={styles.error}>
              {error}
            </p>
          )}
          {audioPlaybackBlocked && !isOver && (
            <button type="button" className={styles.unblock} onClick={playAudio}>
              <TCIcon name="speaker" size={18} />
              Нажмите, чтобы включить звук
            </button>
          )}
          {isOver && (
            <button type="button" autoFocus={!leavesFocus && !isLocked} className={styles.done} onClick={reset}>
              Готово
            </button>
          )}
          {isRinging && <IncomingCallControls kind={session.kind} action={action} />}
          {!isOver && !isRinging && (
            <CallControls
              kind={session.kind}
              action={action}
              isAnswered={hasRung}
              isPickerOpen={isPicking}
              onTogglePicker={() => setIsPickerOpen(!isPickerOpen)}
            />
          )}
        </footer>
      </div>
      {!isLocked && (
        <PanelKeys panel={leavesFocus ? nothing : panel} phase={session.phase} isOver={isOver} onClose={close} />
      )}
    </div>
  );
}

const TEXT_FIELDS = 'input, textarea, [contenteditable]';
const isWritingNow = (): boolean => document.activeElement?.matches(TEXT_FIELDS) === true && !wasMouseLast();

interface PanelKeysProps {
  /** Missing if the user goes on writing below it. */
  panel: RefObject<HTMLDivElement | null>;
  phase: CallSession['phase'];
  isOver: boolean;
  onClose: () => void;
}

/** Keeps the focus inside the large panel, except while the app is locked. Must be rendered after the panel. */
function PanelKeys({ panel, phase, isOver, onClose }: PanelKeysProps) {
  useKeptFocus(panel);
  // The button that answered the call has disappeared. On the panel itself, screen readers would read the state again.
  useLayoutEffect(() => nameHeir(() => panel.current && titleOf(panel.current)), [panel, phase]);
  useDismissKeys(onClose);
  // The first letter after a call closes the panel. So the focus returns, and the browser writes the letter there.
  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    // As in the chat, a space presses a button that was chosen by keyboard.
    const isForWords = isWriting(event) && (event.key !== ' ' || isFocusFromMouse());
    if (isOver && isForWords && panel.current?.contains(document.activeElement)) flushSync(onClose);
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => handleKeyDown(event);
    // The window comes before the document, where the focus returns with the next key at the latest.
    window.addEventListener('keydown', listen, true);
    return () => window.removeEventListener('keydown', listen, true);
  }, []);
  return null;
}
