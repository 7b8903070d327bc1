/*
 * Turns the verified mark and the statuses of a person into one list of badges and shows it folded
 * or open. A press on a badge shows its meaning as a toast, and a second button, present from two
 * badges on, switches between the two views.
 */
import { useState } from 'react';
import { IconBtn } from '../ui/controls/IconBtn';
import { named } from '../ui/controls/named';
import { showInAppToast } from '../ui/layers/in-app-toast';
import styles from './ProfileHead.module.css';
import { profileStatusIconUrl, profileStatusInfo } from './status-badges';

interface Badge {
  picture: string;
  title: string;
  /** The explanation shown on a press. */
  meaning: string;
}

const VERIFIED: Badge = {
  picture: '/assets/images/icons/other/verification.svg',
  title: 'Синяя галочка: Официальная/Популярная личность',
  meaning: 'Официальная/Популярная личность',
};

/** The project's badges of a person. Only the first badge is visible until the user opens the others. */
export function BadgeRail({ isVerified, statuses }: { isVerified: boolean; statuses: readonly string[] }) {
  const [isOpen, setIsOpen] = useState(false);
  // The order matters: the folded rail shows the first entry, so the verified mark comes before
  // any status. A verified person with two statuses has three badges, of which one is seen at
  // first.
  const badges = [...(isVerified ? [VERIFIED] : []), ...statuses.map(badgeOf)];
  if (badges.length === 0) return null;
  return (
    <div className={styles.rail}>
      {(isOpen ? badges : badges.slice(0, 1)).map(({ picture, title, meaning }) => (
        <button
          key={title + picture}
          type="button"
          {...named(title)}
          onClick={() => showInAppToast({ id: `badge-${picture}`, body: meaning })}
        >
          <img src={picture} alt="" width={18} height={18} draggable={false} />
        </button>
      ))}
      {badges.length > 1 && (
        <IconBtn
          icon={isOpen ? 'close' : 'more'}
          size={16}
          title={isOpen ? 'Скрыть значки' : 'Показать все значки'}
          onClick={() => setIsOpen(!isOpen)}
        />
      )}
    </div>
  );
}

/**
 * A status without a known description is shown by its raw text, so the badge still has a title
 * and a toast.
 */
function badgeOf(status: string): Badge {
  const meaning = profileStatusInfo(status)?.description ?? status;
  return { picture: profileStatusIconUrl(status), title: meaning, meaning };
}
