/*
 * Builds the sticker settings page: storage figures, buttons for the cache actions, the list of
 * packs and the log. One call of useStickerActions supplies the state and the handlers, and the
 * page hands them down to its cards, so the figures, the status text and the buttons come from the
 * same source. The log card gets no props. The cards below hold no state of their own. They turn
 * the storage info and the running action into labels.
 */
import { momentFormat } from '../core/stores/date-formats';
import { isNativeApp } from '../platform/app-kind';
import { Card, CardColumns } from '../ui/controls/Card';
import { LinkRow, Row } from '../ui/controls/Rows';
import type { StickerStorageInfo } from './cache/sticker-store';
import { StickerLogCard } from './StickerLogCard';
import { StickerPacksCard } from './StickerPacksCard';
import styles from './StickersPage.module.css';
import { type StickerActions, useStickerActions } from './use-sticker-actions';

/** The sticker packs on this device, and the space that they use. */
export function StickersPage() {
  const actions = useStickerActions();
  return (
    <CardColumns>
      <div>
        <StorageCard info={actions.info} />
        {actions.status && (
          <Card>
            <p role="status" className={styles.status}>
              {actions.status}
            </p>
          </Card>
        )}
        <ActionsCard {...actions} />
      </div>
      <div>
        <StickerPacksCard {...actions} />
        <StickerLogCard />
      </div>
    </CardColumns>
  );
}

function StorageCard({ info }: { info: StickerStorageInfo | undefined }) {
  // The info is undefined until it has been read, and then the notes show "..." and the count a
  // dash. A sync time of 0 means that no sync is known.
  const { count, lastSyncAt = 0, lastSyncResult } = info ?? {};
  // With 12 files and a last sync that saw 15 stickers, the note reads "12 шт. · из 15 в
  // каталоге". Without a sync result, the second part is left out.
  const listed = lastSyncResult ? ` · из ${lastSyncResult.remote} в каталоге` : '';
  const loss = lastSyncResult?.failed ? ' · некоторые не загрузились' : '';
  return (
    <Card>
      <Row icon="sticker" tone="orange" title="Загружено стикеров" note={info ? `${count} шт.${listed}` : '...'}>
        <span className={styles.value}>{count ?? '—'}</span>
      </Row>
      <Row
        icon="archive"
        tone="orange"
        title="Размер стикеров"
        note={isNativeApp() ? 'Занято во внутренней памяти приложения' : 'Занято в кэше браузера'}
      >
        <span className={styles.value}>{info ? stickerSizeText(info.bytes) : '...'}</span>
      </Row>
      <Row
        icon="folder"
        tone="orange"
        title="Папка хранения"
        note={info?.dir ?? (isNativeApp() ? '...' : 'Кэш браузера')}
      />
      <Row
        icon="clock"
        tone="orange"
        title="Последняя синхронизация"
        note={(lastSyncAt ? SYNC_TIME.format(lastSyncAt) : 'ещё не выполнялась') + loss}
      />
    </Card>
  );
}

/**
 * While busy is "sync", the other two rows are disabled and the sync row changes its title. With
 * null, all three can be used.
 */
function ActionsCard({ busy, sync, redownload, clear }: StickerActions) {
  // The running action keeps its normal look. The others look disabled.
  const isWaiting = (action: StickerActions['busy']) => busy !== null && busy !== action;
  return (
    <Card>
      <LinkRow
        icon="refresh"
        title={busy === 'sync' ? 'Синхронизация…' : 'Синхронизировать сейчас'}
        note="Догрузить недостающие стикеры"
        disabled={isWaiting('sync')}
        onClick={sync}
      />
      <LinkRow
        icon="download"
        title={busy === 'redownload' ? 'Скачивание…' : 'Перескачать все стикеры'}
        note="Очистить и загрузить заново"
        disabled={isWaiting('redownload')}
        onClick={redownload}
      />
      <LinkRow
        danger
        icon="trash"
        title={busy === 'clear' ? 'Очистка…' : 'Очистить кэш стикеров'}
        note="Чаты и сообщения не затрагиваются"
        disabled={isWaiting('clear')}
        onClick={clear}
      />
    </Card>
  );
}

const SYNC_TIME = momentFormat({
  day: '2-digit',
  month: '2-digit',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});

/**
 * Each unit begins at its exact power of 1024: 1023 gives "1023 B", 1024 gives "1.0 KB" and 1536
 * gives "1.5 KB". Gigabytes get two decimals, because a tenth of one is already about 100 MB.
 */
function stickerSizeText(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  if (bytes < 1024 ** 2) return `${(bytes / 1024).toFixed(1)} KB`;
  if (bytes < 1024 ** 3) return `${(bytes / 1024 ** 2).toFixed(1)} МБ`;
  return `${(bytes / 1024 ** 3).toFixed(2)} ГБ`;
}
