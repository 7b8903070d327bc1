import type { ComponentType } from 'react';
import { ScreenHeader } from '../controls/ScreenHeader';
import { SkeletonList } from '../look/Skeleton';
import styles from './Late.module.css';

/** Rows that stand in for what is loading, unless it comes at once. */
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
 * Keeps the place of a list under its header while the code of both loads: `late(load, waitingList('Контакты'))`. What
 * takes the place of the conversation too is a "page", or a "column" as wide as a text is good to read.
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
