import { type CSSProperties, type ReactNode, type SyntheticEvent, useState } from 'react';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import { nextConnection } from '../../core/on-return';
import type { AvatarColor } from '../../core/text/initials';
import { useNextAttempt } from '../../core/use-next-attempt';
import { cn } from '../cn';
import { fontSizeToken } from '../font-size-token';
import styles from './Avatar.module.css';

interface PlainAvatarProps {
  initials: string;
  color?: AvatarColor;
  /** The address of the picture. */
  avatar?: string | null;
  size?: number;
  online?: boolean;
  onClick?: () => void;
  /** The accessible name, for avatars that can be pressed. */
  label?: string;
  /** Marks above the circle. */
  children?: ReactNode;
}

/**
 * A round picture. The initials are shown if there is no picture, while it loads, and if it fails. Screen readers skip both,
 * because the name always stands beside them or is the label.
 */
export function PlainAvatar({
  initials,
  color,
  avatar,
  size = 40,
  online = false,
  onClick,
  label,
  children,
}: PlainAvatarProps) {
  const [failedPicture, setFailedPicture] = useState('');
  const picture = usableMediaSrc(avatar);
  const hasPicture = picture !== '' && picture !== failedPicture;
  useNextAttempt(failedPicture !== '', () => setFailedPicture(''), nextConnection);
  const style = {
    width: size,
    height: size,
    fontSize: fontSizeToken(size * 0.36),
    '--hue': color?.fg,
  } as CSSProperties;
  return (
    <span className={cn(styles.avatar, color && styles.tinted)} style={style}>
      <span aria-hidden="true">{initials}</span>
      {hasPicture && (
        <img
          src={picture}
          alt={initials}
          aria-hidden="true"
          draggable={false}
          className={styles.picture}
          onLoad={coverInitials}
          onError={() => setFailedPicture(picture)}
        />
      )}
      {online && <span className={styles.online} />}
      {children}
      {onClick && <button type="button" className={styles.press} aria-label={label || initials} onClick={onClick} />}
    </span>
  );
}

/** Changes the element directly, because long lists have too many pictures to render again. */
function coverInitials({ currentTarget }: SyntheticEvent<HTMLImageElement>): void {
  currentTarget.dataset.loaded = '';
}
