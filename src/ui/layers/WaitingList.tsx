import type { ComponentType } from 'react';
import { ScreenHeader } from '../controls/ScreenHeader';
import { SkeletonList } from '../look/Skeleton';
import styles from './Late.module.css';

/** Placeholder rows for a loading list. They do not appear if the list loads quickly. */
export const WaitingRows = () => (
  <div className={styles.rows}>
    <SkeletonList />
  </div>
);

interface WaitingListProps {
  onBack?: () => void;
  onClose?: () => void;
}

/**
 * Shows a header and placeholder rows while the code of a list loads: `late(load, waitingList('Контакты'))`. "page"
 * also covers the conversation. "column" does too, but is only as wide as a readable text.
 */
export const waitingList = (title: string, place?: 'page' | 'column'): ComponentType<WaitingListProps> =>
  function WaitingList({ onBack, onClose }) {
    return (
      <div className={place && styles[place]}>
        <ScreenHeader
          title={title}
          onBack={onBack ?? onClose}
          barClassName={place && styles.bar}
          backPlacement={place === 'column' ? 'actions' : 'leading'}
        />
        <WaitingRows />
      </div>
    );
  };
