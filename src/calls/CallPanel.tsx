import { type RefObject, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { useLockStore } from '../auth/lock/lock-store';
import { wasEnterLast } from '../core/user-acts';
import { cn } from '../ui/cn';
import { IconBtn } from '../ui/controls/IconBtn';
import { isFocusFromMouse, nameHeir, titleOf } from '../ui/focus/lost-focus';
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
  const isOver = isCallSessionOver(session);
  const focused = useFocusUntilEnd(panel, isOver);
  useHiddenButtons(panel, isOver);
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
    <div className={styles.backdrop}>
      <div
        ref={panel}
        role="dialog"
        aria-modal={!isOver}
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
            <button type="button" className={styles.done} onClick={reset}>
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
      {!isLocked && <PanelKeys panel={focused} phase={session.phase} onClose={close} />}
    </div>
  );
}

/**
 * Returns the focus as soon as the call is over. The panel still says how it has ended, but the user already writes on. The
 * returned element is the panel, and then nothing.
 */
function useFocusUntilEnd(panel: RefObject<HTMLDivElement | null>, isOver: boolean): RefObject<HTMLDivElement | null> {
  const nothing = useRef(null);
  const focused = isOver ? nothing : panel;
  // Not in PanelKeys: after each lock, it would take the lock for the opener of the panel.
  useReturningFocus(focused);
  useLayoutEffect(() => {
    const { activeElement } = document;
    if (isOver && panel.current?.contains(activeElement)) (activeElement as HTMLElement).blur();
  }, [panel, isOver]);
  return focused;
}

/** Until the panel disappears, it hides what has the focus again. That gets what the user writes, but nobody means to press it. */
function useHiddenButtons(panel: RefObject<HTMLDivElement | null>, isOver: boolean): void {
  useEffect(() => {
    if (!isOver) return;
    const handleKeyDown = (event: KeyboardEvent) => {
      const focused = document.activeElement;
      const isPress = event.key === 'Enter' || event.key === ' ';
      // What was pressed by mouse passes on the words, and Enter after them.
      const isForWords = focused?.matches(TEXT_FIELDS) === true || (isFocusFromMouse() && !wasEnterLast());
      const isBelow =
        focused && (panel.current?.compareDocumentPosition(focused) ?? 0) & Node.DOCUMENT_POSITION_PRECEDING;
      if (!isPress || isForWords || !isBelow) return;
      event.preventDefault();
      event.stopPropagation();
    };
    window.addEventListener('keydown', handleKeyDown, true);
    return () => window.removeEventListener('keydown', handleKeyDown, true);
  }, [panel, isOver]);
}

const TEXT_FIELDS = 'input, textarea, [contenteditable]';

interface PanelKeysProps {
  /** Missing after the end. */
  panel: RefObject<HTMLDivElement | null>;
  phase: CallSession['phase'];
  onClose: () => void;
}

/** Keeps the focus inside the large panel, except while the app is locked. Must be rendered after the panel. */
function PanelKeys({ panel, phase, onClose }: PanelKeysProps) {
  useKeptFocus(panel);
  // The button that answered the call has disappeared. On the panel itself, screen readers would read the state again.
  useLayoutEffect(() => nameHeir(() => panel.current && titleOf(panel.current)), [panel, phase]);
  useDismissKeys(onClose);
  return null;
}
