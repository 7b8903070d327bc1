/*
 * Draws placeholder squares in place of the tabs and the sticker cells, under one status label.
 */
import { Skeleton } from '../../ui/look/Skeleton';
import styles from './StickerPanel.module.css';

/** Shown until the packs have loaded for the first time. */
export const StickerSkeleton = () => (
  <div role="status" aria-label="Загрузка стикеров" className={styles.waiting}>
    <div className={styles.waitingTabs}>{bones(6, 44)}</div>
    <div className={styles.waitingCells}>{bones(12, 72)}</div>
  </div>
);

/**
 * The index is enough as a key, because the squares are identical and never change order.
 */
const bones = (count: number, size: number) =>
  Array.from({ length: count }, (_, index) => (
    <Skeleton key={index} width={size} height={size} className={styles.bone} />
  ));
