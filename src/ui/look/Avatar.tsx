/*
 * Maps a chat record to the props of `PlainAvatar`, which draws the circle, and lays the marks
 * over it as children. The record supplies the initials, colour and marks, while the realtime
 * store has a say in the online dot. Without a chat the circle still appears, with "?" in it.
 */
import type { Chat, ChatKind } from '../../core/records/chat';
import { isInTouch, useRealtimeStore } from '../../core/stores/realtime-store';
import { cn } from '../cn';
import { PlainAvatar } from './PlainAvatar';
import { type IconName, TCIcon } from './TCIcon';
import styles from './Avatar.module.css';

type AvatarChat = Pick<Chat, 'kind' | 'initials'> &
  Partial<Pick<Chat, 'name' | 'color' | 'avatar' | 'saved' | 'verified' | 'online'>>;

interface AvatarProps {
  chat?: AvatarChat | null;
  size?: number;
  onClick?: () => void;
  /** Hides the marks for the kind of chat and for verified accounts. */
  statusesNoActive?: boolean;
}

const KIND_ICONS: Partial<Record<ChatKind, IconName>> = { group: 'users', channel: 'globe', bot: 'code' };

/** The picture or the initials of a chat. A person can be passed as a chat. */
export function Avatar({ chat, size = 48, onClick, statusesNoActive = true }: AvatarProps) {
  const kindIcon = chat && KIND_ICONS[chat.kind];
  // False by default, since `statusesNoActive` defaults to true. The bookmark of a saved chat does
  // not depend on it.
  const hasMarks = !statusesNoActive;
  // The dot needs this as well as the chat's own `online`, so it disappears for everyone when the
  // selector gives false.
  const isPresenceKnown = useRealtimeStore(isInTouch);
  // A saved chat gets no picture, only the bookmark: 22 pixels wide at the default size, from 48 *
  // 0.46 = 22.08.
  return (
    <PlainAvatar
      initials={chat?.initials || '?'}
      color={chat?.color}
      avatar={chat?.saved ? null : chat?.avatar}
      size={size}
      online={isPresenceKnown && chat?.online === true && chat.kind !== 'channel' && chat.kind !== 'bot'}
      onClick={onClick}
      label={chat?.name}
    >
      {chat?.saved && (
        <span className={styles.saved}>
          <TCIcon name="bookmark" size={Math.round(size * 0.46)} />
        </span>
      )}
      {hasMarks && kindIcon && (
        <span className={cn(styles.kind, styles[chat.kind])}>
          <TCIcon name={kindIcon} size={12} />
        </span>
      )}
      {hasMarks && chat?.verified && (
        <span className={styles.verified}>
          <TCIcon name="verified" size={18} />
        </span>
      )}
    </PlainAvatar>
  );
}
