import type { CSSProperties } from 'react';
import type { Chat } from '../core/records/chat';
import { cn } from '../ui/cn';
import { hidePicture } from '../ui/hide-picture';
import styles from './ChatBadges.module.css';

/** The logo's own proportions. */
const LOGO_RATIO = 245 / 132;

interface ChatBadgesProps {
  chat: Pick<Chat, 'official' | 'verified'>;
  size?: number;
  /** The size of the verified mark, if it differs from `size`. */
  verifSize?: number;
}

/** The badges beside the name of an official or verified chat or person. */
export function ChatBadges({ chat, size = 13, verifSize = size }: ChatBadgesProps) {
  if (!chat.official && !chat.verified) return null;
  return (
    <span className={styles.badges}>
      {chat.official && <OfficialLogo size={Math.round(size)} title="Tavolen" />}
      {chat.verified && (
        <img
          src="/assets/images/icons/other/verification.svg"
          alt="Верифицирован"
          width={verifSize}
          height={verifSize}
          draggable={false}
          onError={hidePicture}
        />
      )}
    </span>
  );
}

interface OfficialLogoProps {
  size?: number;
  /** Without a title the logo is only decoration. */
  title?: string;
  className?: string;
  style?: CSSProperties;
}

/** The service's logo marks its own accounts. */
export function OfficialLogo({ size = 13, title, className, style }: OfficialLogoProps) {
  return (
    <img
      src="/assets/images/branded/t-blue.svg"
      alt={title ?? ''}
      title={title}
      aria-hidden={title ? undefined : true}
      width={Math.round(size * LOGO_RATIO)}
      height={size}
      draggable={false}
      className={cn(styles.logo, className)}
      style={style}
      onError={hidePicture}
    />
  );
}
