/*
 * Turns the collected storage figures into rows of text, one for each kind of storage. While
 * `stats` is undefined the rows are already there, but the quota shows a placeholder and the other
 * notes stay empty. Values that the browser does not report get a text of their own instead of a
 * number.
 */
import { Row } from '../../ui/controls/Rows';
import { formatStorageBytes, type StorageStats } from './storage-stats';
import styles from './Storage.module.css';

const UNKNOWN = '...';
const NAMES_SHOWN = 3;

/** How much data the app keeps, by kind of storage. */
export const StorageFigures = ({ stats }: { stats: StorageStats | undefined }) => (
  <>
    <Row
      icon="storage"
      title="Браузерная квота"
      note={`Доступно приложению: ${stats ? formatStorageBytes(stats.quota) : UNKNOWN}`}
    >
      <span className={styles.value}>{persistenceOf(stats?.persisted)}</span>
    </Row>
    <Row
      icon="edit"
      title="Черновики"
      note={stats && `${stats.draftCount} шт. · ${formatStorageBytes(stats.draftBytes)}`}
    />
    <Row
      icon="doc"
      title="LocalStorage"
      note={stats && `${stats.localStorageKeys} ключей · ${formatStorageBytes(stats.localStorageBytes)}`}
    />
    <Row
      icon="sticker"
      title="Стикеры"
      note={stats && `${stats.stickerCount} шт · ${formatStorageBytes(stats.stickerBytes)}`}
    />
    <Row
      icon="archive"
      title="Cache API"
      note={stats && joinDots(`${stats.cacheCount} хранилищ`, firstOf(stats.cacheNames))}
    />
    <Row icon="folder" title="IndexedDB" note={stats && databasesOf(stats)} />
    <Row icon="devices" title="Память устройства" note={stats && memoryOf(stats)} />
  </>
);

/**
 * Null and undefined both give a dash, so an unknown state is not mistaken for `false`, which
 * gives "Best effort".
 */
function persistenceOf(persisted: boolean | null | undefined): string {
  if (typeof persisted !== 'boolean') return '—';
  return persisted ? 'Persistent' : 'Best effort';
}

/**
 * Null means that the databases could not be listed, which differs from a count of 0.
 */
const databasesOf = ({ indexedDbCount, indexedDbNames }: StorageStats): string =>
  indexedDbCount === null ? 'Список баз недоступен' : joinDots(`${indexedDbCount} баз`, firstOf(indexedDbNames));

/**
 * The heap part needs both numbers. It is compared with null, so a heap value of 0 would still be
 * shown.
 */
function memoryOf({ deviceMemoryGb, jsHeapUsed, jsHeapLimit }: StorageStats): string {
  const device = deviceMemoryGb ? `${deviceMemoryGb} GB RAM` : 'Не сообщает браузер';
  if (jsHeapUsed === null || jsHeapLimit === null) return device;
  return `${device} · JS-куча ${formatStorageBytes(jsHeapUsed)} из ${formatStorageBytes(jsHeapLimit)}`;
}

/**
 * Five names give the first three, and the count beside them still says five. An empty list gives
 * an empty string.
 */
const firstOf = (names: readonly string[]): string => names.slice(0, NAMES_SHOWN).join(', ');

/**
 * Leaves out empty texts, so that "0 баз" without names does not end in a dot.
 */
const joinDots = (...texts: string[]): string => texts.filter(Boolean).join(' · ');
