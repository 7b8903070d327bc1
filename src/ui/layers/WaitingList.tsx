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

/** Keeps the place of a list under its header while the code of both loads: `late(load, waitingList('Контакты'))`. */
export const waitingList = (title: string): ComponentType<WaitingListProps> =>
  function WaitingList({ onBack, onClose }) {
    return (
      <>
        <ScreenHeader title={title} onBack={onBack ?? onClose} />
        <WaitingRows />
      </>
    );
  };
