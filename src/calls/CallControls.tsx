/*
 * Draws the two rows of call buttons: one to answer or decline, the other to steer an outgoing or
 * running call. State comes from the call store, and clicks go to the call controller. Slow steps
 * such as answering, the camera or the speaker pass through the shared `action`, whose busy flag
 * disables the buttons that could collide. Declining, ending and muting go to the controller
 * directly.
 */
import { isNativeApp } from '../platform/app-kind';
import { cn } from '../ui/cn';
import { HiddenNews } from '../ui/controls/HiddenNews';
import { TCIcon } from '../ui/look/TCIcon';
import { CallControlButton } from './CallControlButton';
import { callController } from './call-controller';
import { type CallKind, useCallStore } from './call-store';
import { type CallAction, useHasSeveralCameras } from './use-call-screen';
import styles from './CallControls.module.css';

const GLYPH = 24;

/** The buttons to answer or decline a call. */
export function IncomingCallControls({ kind, action }: { kind: CallKind; action: CallAction }) {
  // Declining ignores the busy flag, so the user can still refuse while an answer is under way.
  return (
    <div className={cn(styles.row, styles.incoming)}>
      <CallControlButton label="Отклонить" danger onClick={callController.declineCall}>
        <TCIcon name="hangup" size={26} />
      </CallControlButton>
      <CallControlButton
        label="Ответить"
        accept
        disabled={action.isBusy}
        onClick={() => void action.run(callController.acceptCall)}
      >
        <TCIcon name={kind === 'video' ? 'video' : 'phone'} size={26} />
      </CallControlButton>
    </div>
  );
}

/**
 * The parent owns the state of the device picker. This row just shows it and asks for a change.
 */
interface CallControlsProps {
  kind: CallKind;
  /**
   * One object for the row, so a step started by one button also blocks the others that check
   * `isBusy`.
   */
  action: CallAction;
  /** Whether the buttons take the place of those to answer. */
  isAnswered: boolean;
  isPickerOpen: boolean;
  onTogglePicker: () => void;
}

/** The buttons for an outgoing or running call. */
export function CallControls({ kind, action, isAnswered, isPickerOpen, onTogglePicker }: CallControlsProps) {
  // The microphone switch does not look at `isBusy`, so muting works even while the camera is
  // being changed.
  const { isBusy, run } = action;
  // Without a selector the row renders again at each change of the store, not just of these four
  // fields.
  const { localStream, microphoneEnabled, cameraEnabled, speakerEnabled } = useCallStore();
  // Turning the camera is offered in video calls alone, and its button is disabled while the
  // camera is off.
  const hasSeveralCameras = useHasSeveralCameras(localStream);
  // A muted track is still "live", so the button stays usable to unmute. Once the track has
  // "ended", or before there is a stream, there is nothing to switch and the button is disabled.
  const isMicrophoneLive = localStream?.getAudioTracks().some(({ readyState }) => readyState === 'live') ?? false;
  // The hidden texts name the present state, while the labels of the microphone and camera buttons
  // name what a click will do. With the microphone on, the text says "включён" and the label
  // "Выкл. микр.".
  return (
    <div className={cn(styles.row, kind === 'video' && styles.many, isAnswered && styles.answered)}>
      <HiddenNews>{microphoneEnabled ? 'Микрофон включён' : 'Микрофон выключен'}</HiddenNews>
      {kind === 'video' && <HiddenNews>{cameraEnabled ? 'Камера включена' : 'Камера выключена'}</HiddenNews>}
      <CallControlButton
        label="Микрофон"
        active={isPickerOpen}
        expanded={isPickerOpen}
        disabled={!localStream || isBusy}
        onClick={onTogglePicker}
      >
        <TCIcon name="headphone" size={GLYPH} />
      </CallControlButton>
      <CallControlButton
        label={microphoneEnabled ? 'Выкл. микр.' : 'Вкл. микр.'}
        active={!microphoneEnabled}
        disabled={!isMicrophoneLive}
        onClick={callController.toggleMicrophone}
      >
        <TCIcon name={microphoneEnabled ? 'mic' : 'mic-off'} size={GLYPH} />
      </CallControlButton>
      {kind === 'video' && (
        <CallControlButton
          label={cameraEnabled ? 'Выкл. камеру' : 'Вкл. камеру'}
          active={!cameraEnabled}
          disabled={!localStream || isBusy}
          onClick={() => void run(callController.toggleCamera)}
        >
          <TCIcon name={cameraEnabled ? 'video' : 'video-off'} size={GLYPH} />
        </CallControlButton>
      )}
      {kind === 'video' && hasSeveralCameras && (
        <CallControlButton
          label="Повернуть"
          disabled={!cameraEnabled || isBusy}
          onClick={() => void run(callController.switchCamera)}
        >
          <TCIcon name="camera-switch" size={GLYPH} />
        </CallControlButton>
      )}
      {isNativeApp() && (
        <CallControlButton
          label="Динамик"
          pressed={speakerEnabled}
          disabled={isBusy}
          onClick={() => void run(callController.toggleSpeaker)}
        >
          <TCIcon name="speaker" size={GLYPH} />
        </CallControlButton>
      )}
      <CallControlButton label="Завершить" danger onClick={callController.endCall}>
        <TCIcon name="hangup" size={GLYPH} />
      </CallControlButton>
    </div>
  );
}
