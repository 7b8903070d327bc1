/*
 * Draws the bar at the top of a person's profile. Which buttons appear depends on the chat and on
 * the callbacks passed in: a missing optional callback hides its button. The component keeps no
 * state; the parent decides through isCompact when the small picture and the name appear.
 */
import { PROFILE_WEB_ORIGIN } from '../config';
import type { Chat } from '../core/records/chat';
import { openExternalUrl } from '../platform/browser/external-links';
import { cn } from '../ui/cn';
import { IconBtn } from '../ui/controls/IconBtn';
import { Avatar } from '../ui/look/Avatar';
import styles from './ProfileTopbar.module.css';

interface ProfileTopbarProps {
  chat: Chat;
  /** Whether the name has scrolled out of view. The bar then shows it. */
  isCompact: boolean;
  onBack: () => void;
  onOpenUserProfile?: (userId: string) => void;
  onOpenQr: () => void;
  /** Set when the user may send an alert to this person. */
  onOpenAlert?: () => void;
}

export function ProfileTopbar(props: ProfileTopbarProps) {
  const { chat, isCompact, onBack, onOpenUserProfile, onOpenQr, onOpenAlert } = props;
  const { peerId, login, name } = chat;
  // The login takes precedence and leads to the public web page; only without one does peerId go
  // to the callback.
  const openFullProfile = () => {
    if (login) void openExternalUrl(`${PROFILE_WEB_ORIGIN}/${encodeURIComponent(login.replace(/^@+/, ''))}`);
    else if (peerId) onOpenUserProfile?.(peerId);
  };
  return (
    <header className={cn(styles.bar, isCompact && styles.compact)}>
      <div className={styles.set}>
        <IconBtn icon="back" title="Назад" onClick={onBack} />
      </div>
      {isCompact && (
        <div className={styles.identity}>
          <Avatar chat={{ ...chat, online: false }} size={38} />
          <b>{name}</b>
        </div>
      )}
      <div className={styles.set}>
        {onOpenUserProfile && peerId && (
          <IconBtn icon="id-card" title="Открыть полный профиль" onClick={openFullProfile} />
        )}
        {login && <IconBtn icon="qr" title="QR-код" onClick={onOpenQr} />}
        {onOpenAlert && (
          <IconBtn
            icon="emergency"
            title="Аварийная тревога"
            aria-label={`Отправить тревогу: ${name}`}
            onClick={onOpenAlert}
          />
        )}
      </div>
    </header>
  );
}
