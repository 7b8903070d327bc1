/*
 * Shows the state of the sticker downloads as a row that opens into a log. The entries come from a
 * log outside React, and the card renders again when that log changes. The number of errors
 * chooses the wording, and the developer mode chooses between a plain sentence and the single
 * entries.
 */
import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { useIsDevLog } from '../core/developer-mode';
import { momentFormat } from '../core/stores/date-formats';
import { Card } from '../ui/controls/Card';
import { LinkRow } from '../ui/controls/Rows';
import { getStickerLogs, type StickerLogEntry, subscribeStickerLogs } from './cache/sticker-log';
import styles from './StickersPage.module.css';

/** A summary of the downloads. Developers also see the whole log. */
export function StickerLogCard() {
  // React compares snapshots by identity, so getStickerLogs must return the same array until an
  // entry changes.
  const log = useSyncExternalStore(subscribeStickerLogs, getStickerLogs);
  const isDeveloper = useIsDevLog();
  const [isOpen, setOpen] = useState(false);
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Runs after the new lines are in the page, so the height includes them. An open log therefore
    // follows its newest entry.
    if (isOpen) list.current?.scrollTo({ top: list.current.scrollHeight });
  }, [isOpen, log]);

  const errors = log.filter(({ level }) => level === 'error').length;
  const summary = errors > 0 ? 'Некоторые стикеры не удалось загрузить' : 'Стикеры загружены';
  // Gives "12 записей · 5 ошибок" for 12 entries with 5 errors, and only the first part without
  // errors.
  const count = `${log.length} записей${errors > 0 ? ` · ${errors} ошибок` : ''}`;
  return (
    <Card>
      <LinkRow
        icon="doc"
        tone="neutral"
        title="Логи загрузки"
        note={isDeveloper ? count : summary}
        isOpen={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <div ref={list} className={styles.log}>
          {log.length === 0 && 'Записей пока нет'}
          {log.length > 0 && !isDeveloper && `${sentence(errors)} Папка хранения: внутренняя память приложения.`}
          {isDeveloper && log.map((entry, index) => <LogLine key={index} {...entry} />)}
        </div>
      )}
    </Card>
  );
}

const sentence = (errors: number): string =>
  errors > 0 ? 'Некоторые стикеры не удалось загрузить.' : 'Все стикеры загружены.';

/**
 * The level is also the name of the CSS class, so a new level needs a style of the same name.
 */
const LogLine = ({ ts, level, msg }: StickerLogEntry) => (
  <div className={styles[level]}>
    <time>{TIME.format(ts)}</time> [{level}] {msg}
  </div>
);

/**
 * LogLine stands above this constant but reads it only while rendering, when the module has been
 * evaluated.
 */
const TIME = momentFormat({ timeStyle: 'medium' });
