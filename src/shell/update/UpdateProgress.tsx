import { useEffect, useRef, useState } from 'react';
import { IconBtn } from '../../ui/controls/IconBtn';
import styles from './UpdateScreen.module.css';

const MEGABYTE = 1024 * 1024;
const MIN_BAR_PERCENT = 3;

interface UpdateProgressProps {
  downloaded: number;
  /** 0 as long as nobody knows. */
  total: number;
  percent: number;
  /** Missing when the update may not be put off. */
  onCancel?: () => void;
}

/** The running download. */
export function UpdateProgress({ downloaded, total, percent, onCancel }: UpdateProgressProps) {
  const speed = useDownloadSpeed(downloaded);
  return (
    <div className={styles.card}>
      <div className={styles.progressHead}>
        <b className={styles.percent}>{percent}%</b>
        <span className={styles.muted}>Загрузка обновления…</span>
        {onCancel && <IconBtn icon="close" title="Отменить" onClick={onCancel} />}
      </div>
      <div role="progressbar" aria-label="Загрузка обновления" aria-valuenow={percent} className={styles.track}>
        <div className={styles.bar} style={{ width: `${Math.max(percent, MIN_BAR_PERCENT)}%` }} />
      </div>
      <div className={styles.progressFoot}>
        <span>
          {formatMegabytes(downloaded)} / {total > 0 ? formatMegabytes(total) : '—'} МБ
        </span>
        <span>{speed > 0 ? `${formatMegabytes(speed)} МБ/с` : '—'}</span>
      </div>
    </div>
  );
}

/** Bytes a second between the last two reports; 0 before there are two. */
function useDownloadSpeed(downloaded: number): number {
  const [speed, setSpeed] = useState(0);
  const previous = useRef<{ at: number; downloaded: number }>(null);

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

export const formatMegabytes = (bytes: number): string => (bytes / MEGABYTE).toFixed(1).replace('.', ',');

export const percentOf = (downloaded: number, total: number): number =>
  total > 0 ? Math.min(100, Math.round((downloaded / total) * 100)) : 0;
