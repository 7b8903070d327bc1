import { useEffect, useState } from 'react';
import { Layer } from '../ui/layers/Layer';
import { Spinner } from '../ui/look/Spinner';
import { type UploadItem, useUploadStore } from './upload-store';
import styles from './UploadWaitNotice.module.css';

const PATIENCE_MS = 10_000;

/** Says that an upload is still running although it has made no progress for a while. */
export function UploadWaitNotice() {
  const lastMoveAt = useUploadStore(({ items }) => oldestMove(Object.values(items)));
  const [noticedAt, setNoticedAt] = useState(0);

  useEffect(() => {
    if (lastMoveAt === null) return;
    const timer = setTimeout(() => setNoticedAt(Date.now()), lastMoveAt + PATIENCE_MS - Date.now());
    return () => clearTimeout(timer);
  }, [lastMoveAt]);

  if (lastMoveAt === null || noticedAt < lastMoveAt + PATIENCE_MS) return null;
  return (
    <Layer>
      <div role="status" className={styles.notice}>
        <Spinner size={16} />
        Ещё немного…
      </div>
    </Layer>
  );
}

const ACTIVE = new Set(['preparing', 'uploading', 'processing']);

/** When the slowest running upload last made progress. Null when no upload is running. */
function oldestMove(items: readonly UploadItem[]): number | null {
  const moves = items.filter(({ status }) => ACTIVE.has(status)).map(({ updatedAt }) => updatedAt);
  return moves.length > 0 ? Math.min(...moves) : null;
}
