import { useAuthStore } from '../../core/stores/auth-store';
import type { Message } from '../../core/records/message';
import { paletteColorFor } from '../../core/text/initials';
import { cn } from '../../ui/cn';
import { PlainAvatar } from '../../ui/look/PlainAvatar';
import styles from './Bubble.module.css';

interface SenderAvatarProps {
  msg: Message;
  /** Leaves the space empty. A run of messages has only one avatar. */
  isHidden: boolean;
  onUserClick?: (userId: string) => void;
  onChannelClick?: () => void;
}

/** The avatar of the author beside a message. A press opens the profile. */
export function SenderAvatar({ msg, isHidden, onUserClick, onChannelClick }: SenderAvatarProps) {
  const user = useAuthStore((state) => state.user);
  const { author, authorId, authorAvatar, senderChannel } = msg;
  const isMe = msg.from === 'me';
  const name = author || (isMe && user?.name) || '?';
  const handleClick = () => {
    const userId = authorId ?? (isMe ? user?.id : undefined);
    if (senderChannel) onChannelClick?.();
    else if (userId) onUserClick?.(String(userId));
  };
  return (
    <button
      type="button"
      data-message-action
      aria-label={`Открыть профиль ${author || 'автора'}`}
      className={cn(styles.senderAvatar, isHidden && styles.placeholder)}
      onClick={(event) => {
        event.stopPropagation();
        handleClick();
      }}
    >
      <PlainAvatar
        initials={(Array.from(name)[0] ?? '?').toUpperCase()}
        color={paletteColorFor(authorId ?? author)}
        avatar={authorAvatar || (isMe && !senderChannel ? user?.avatar : undefined)}
        size={32}
      />
    </button>
  );
}
