/*
 * Shows a modal with the state of each service, the network state of the device, and buttons to
 * copy a report or check again. One `report` from `useAvailability` feeds the subtitle, the
 * summary, the rows and the copied text, so they agree within a render. The panel itself keeps
 * only the outcome of copying. The `ok` of a service has three values: true, false, and null while
 * there is no result.
 */
import { useRealtimeStore } from '../core/stores/realtime-store';
import { userTimeLabel } from '../core/stores/user-clock';
import { useState } from 'react';
import { copyTextToClipboard } from '../platform/browser/clipboard';
import { Btn } from '../ui/controls/Btn';
import { IconBtn } from '../ui/controls/IconBtn';
import { ScreenHeader } from '../ui/controls/ScreenHeader';
import { cn } from '../ui/cn';
import { useDoneMark } from '../ui/hooks/use-done-mark';
import { Modal } from '../ui/layers/Modal';
import styles from './AvailabilityPanel.module.css';
import { type AvailabilityReport, buildAvailabilityReport } from './service-status';
import { Lamp, ServiceRow } from './ServiceRow';
import { useAvailability } from './use-availability';

const COPIED_MS = 1800;

interface AvailabilityPanelProps {
  onClose: () => void;
  /** Closes the panel for what opens below it. */
  onUncover?: () => void;
}

/** Which of the project's services answer right now, and how fast. */
export function AvailabilityPanel({ onClose, onUncover }: AvailabilityPanelProps) {
  // Comes from the store and not from the report, so this lamp can change while the results of the
  // services stay as they were.
  const isOnline = useRealtimeStore(({ hasNetwork }) => hasNetwork);
  const [done, setDone] = useDoneMark<'copied'>(COPIED_MS);
  // Set by a failed copy. A later successful copy clears it, and so does the callback passed to
  // `useAvailability`.
  const [hasFailed, setHasFailed] = useState(false);
  const { report, isRefreshing, refresh } = useAvailability(() => setHasFailed(false));

  // Copies the report of the render in which the button was pressed. A false result shows the
  // error and leaves the button's label alone.
  const copy = async () => {
    const isCopied = await copyTextToClipboard(buildAvailabilityReport(report));
    setHasFailed(!isCopied);
    if (isCopied) setDone('copied');
  };

  return (
    <Modal label="Таво.Доступность" className={styles.sheet} onClose={onClose} onUncover={onUncover}>
      <ScreenHeader
        title="Таво.Доступность"
        subtitle={checkedLabel(report.checkedAt)}
        allowContentOverlay={false}
        barClassName={styles.bar}
        actions={<IconBtn icon="close" title="Закрыть" onClick={onClose} />}
      />
      <div className={styles.summary}>
        <Summary report={report} />
        <span className={cn(!isOnline && styles.warning)}>
          <Lamp ok={isOnline} />
          <span>{isOnline ? 'Ваше устройство подключено к сети' : 'На устройстве нет подключения к сети'}</span>
        </span>
      </div>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- so that the keyboard can scroll it */}
      <ul tabIndex={0} aria-label="Сервисы" aria-live="polite" className={styles.list}>
        {report.services.map((service) => (
          <ServiceRow key={service.id} service={service} />
        ))}
      </ul>
      {hasFailed && (
        <p role="alert" className={styles.error}>
          Не удалось скопировать отчёт
        </p>
      )}
      <footer className={styles.footer}>
        <Btn disabled={report.services.length === 0} onClick={() => void copy()}>
          {done ? 'Скопировано' : 'Копировать отчёт'}
        </Btn>
        <Btn variant="soft" icon="refresh" disabled={isRefreshing} onClick={refresh}>
          {isRefreshing ? 'Проверяем…' : 'Проверить снова'}
        </Btn>
      </footer>
    </Modal>
  );
}

function Summary({ report: { services } }: { report: AvailabilityReport }) {
  const checked = services.filter(({ ok }) => ok !== null).length;
  const reachable = services.filter(({ ok }) => ok === true).length;
  // An empty list would give 0 === 0, so `checked > 0` keeps it from counting as done. With five
  // services, three true, one false and one null, `checked` is 4 and `reachable` is 3: the lamp
  // waits and the text counts 4 of 5. Once the last one turns true, it reads 4 of 5 reachable, and
  // the lamp is red because 4 is not 5.
  const isDone = checked === services.length && checked > 0;
  return (
    <b>
      <Lamp ok={isDone ? reachable === checked : null} />
      <span>
        {isDone
          ? `${reachable} из ${checked} сервисов доступны`
          : `Проверено ${checked} из ${services.length} · доступно ${reachable}`}
      </span>
    </b>
  );
}

function checkedLabel(checkedAt: string): string {
  const time = new Date(checkedAt);
  // Text that is not a date, such as an empty string, gives a NaN time. The subtitle then shows a
  // general label.
  if (Number.isNaN(time.getTime())) return 'Проверка сервисов ТАВОЛЕН';
  return `Проверено ${userTimeLabel(time)}`;
}
