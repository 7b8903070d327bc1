/*
 * Draws the progress card of a download and holds the arithmetic for sizes and percentages that
 * the other update views share. The byte counts and the percentage come in as props, and only the
 * speed is worked out here, from successive values of `downloaded`.
 */
import { useEffect, useRef, useState } from 'react';
import { IconBtn } from '../../ui/controls/IconBtn';
import styles from './UpdateScreen.module.css';

const MEGABYTE = 1024 * 1024;
/**
 * Keeps a sliver of the bar visible at 0 to 2 percent. The number and aria-valuenow still give the
 * real value.
 */
const MIN_BAR_PERCENT = 3;

interface UpdateProgressProps {
  downloaded: number;
  /** 0 while unknown. */
  total: number;
  percent: number;
  /** Missing if the user cannot postpone the update. */
  onCancel?: () => void;
}

/** Shows the running download. */
export function UpdateProgress({ downloaded, total, percent, onCancel }: UpdateProgressProps) {
  const speed = useDownloadSpeed(downloaded);
  return (
    <div className={styles.card}>
      <div className={styles.progressHead}>
        <b className={styles.percent}>{`${percent}%`}</b>
        <span className={styles.muted}>Загрузка обновления…</span>
        {onCancel && <IconBtn icon="close" title="Отменить" onClick={onCancel} />}
      </div>
      <div role="progressbar" aria-label="Загрузка обновления" aria-valuenow={percent} className={styles.track}>
        <div className={styles.bar} style={{ width: `${Math.max(percent, MIN_BAR_PERCENT)}%` }} />
      </div>
      <div className={styles.progressFoot}>
        <span>{`${formatMegabytes(downloaded)} / ${total > 0 ? formatMegabytes(total) : '—'} МБ`}</span>
        <span>{speed > 0 ? `${formatMegabytes(speed)} МБ/с` : '—'}</span>
      </div>
    </div>
  );
}

/** The speed between the last two reports in bytes per second. 0 until there are two reports. */
function useDownloadSpeed(downloaded: number): number {
  const [speed, setSpeed] = useState(0);
  const previous = useRef<{ at: number; downloaded: number }>(null);

  // Runs only when the byte count changes, so the last speed stays on screen during a stall. The
  // new report is stored before the comparison, so a count that drops becomes the next baseline
  // without giving a negative speed. Example: 1,048,576 bytes more after 500 ms gives 2,097,152
  // bytes per second, shown as 2,0.
  useEffect(() => {
    const report = { at: performance.now(), downloaded };
    const last = previous.current;
    previous.current = report;
    if (last && report.at > last.at && downloaded > last.downloaded) {
      setSpeed(((downloaded - last.downloaded) / (report.at - last.at)) * 1000);
    }
  }, [downloaded]);
  return speed;
}

/**
 * Uses a decimal comma: 1,572,864 bytes give "1,5".
 */
export const formatMegabytes = (bytes: number): string => (bytes / MEGABYTE).toFixed(1).replace('.', ',');

/**
 * An unknown total gives 0 instead of a division by zero, and the result is capped at 100.
 * Example: 5 of 15 MB gives 33.
 */
export const percentOf = (downloaded: number, total: number): number =>
  total > 0 ? Math.min(100, Math.round((downloaded / total) * 100)) : 0;
