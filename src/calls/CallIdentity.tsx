import { cn } from '../ui/cn';
import { PlainAvatar } from '../ui/look/PlainAvatar';
import { TCIcon } from '../ui/look/TCIcon';
import { callStatusText } from './call-status-text';
import { type CallSession, isCallSessionOver, useCallStore } from './call-store';
import styles from './CallIdentity.module.css';

interface CallIdentityProps {
  session: CallSession;
  duration: string;
  nameId: string;
  statusId: string;
  /** Whether the other person's video is shown behind this. */
  isOverVideo: boolean;
  /** Whether other parts of the panel need the space. */
  isSmall: boolean;
}

/**
 * The name and avatar of the other person, and the state of the call. The avatar keeps its place during the whole call.
 */
export function CallIdentity({ session, duration, nameId, statusId, isOverVideo, isSmall }: CallIdentityProps) {
  const { remoteMicrophoneEnabled, remoteCameraEnabled } = useCallStore();
  const { peer, phase, kind } = session;
  const isRinging = phase === 'incoming' || phase === 'outgoing';
  const isMuted = !remoteMicrophoneEnabled && !isCallSessionOver(session);
  const isUnseen = kind === 'video' && phase === 'active' && !remoteCameraEnabled;
  return (
    <div className={cn(styles.identity, isOverVideo && styles.overVideo, isSmall && styles.small)}>
      {!isOverVideo && (
        <span className={cn(styles.halo, isRinging && styles.ringing)}>
          <PlainAvatar initials={peer.initials} avatar={peer.avatar} color={peer.color} size={128} />
        </span>
      )}
      <h2 id={nameId} className={styles.name}>
        {peer.name}
      </h2>
      <p id={statusId} role="status" className={styles.status}>
        {callStatusText(session)}
      </p>
      {duration && (
        <p className={styles.time}>
          <span role="img" aria-label={`Длительность звонка ${duration}`}>
            {duration}
          </span>
        </p>
      )}
      {isMuted && (
        <p className={styles.note}>
          <TCIcon name="mic-off" size={14} />
          Микрофон собеседника выключен
        </p>
      )}
      {isUnseen && (
        <p className={styles.note}>
          <TCIcon name="video-off" size={14} />
          Камера собеседника выключена
        </p>
      )}
    </div>
  );
}
