/*
 * Turns the phase in the update store into one full-screen dialog. The release cards stay visible
 * throughout, while the phase selects the hint, progress, installer or error block below them and
 * the label of the main button. That button calls startUpdate in every phase where it is enabled,
 * so the same press starts, continues after the permission or retries. The store moves the phase
 * on, and the dialog renders again from it.
 */
import { useId, useRef } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { cn } from '../../ui/cn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { IconTile } from '../../ui/look/IconTile';
import { Layer } from '../../ui/layers/Layer';
import { TCIcon } from '../../ui/look/TCIcon';
import { useDismissKeys } from '../../ui/layers/use-dismiss-keys';
import { useFocusInside } from '../../ui/layers/use-focus-inside';
import { UPDATE_FAILED, type UpdatePhase, useAppUpdateStore } from './app-update-store';
import type { AppUpdateManifest } from './find-update';
import { ReleaseCards } from './ReleaseCards';
import { formatMegabytes, percentOf, UpdateProgress } from './UpdateProgress';
import styles from './UpdateScreen.module.css';

/** Covers the whole app when there is a newer release, shows its news and installs it. */
export function UpdateDialog({ manifest }: { manifest: AppUpdateManifest }) {
  const screen = useRef<HTMLDivElement>(null);
  // Links the dialog to its heading, which gives it its accessible name.
  const titleId = useId();
  const { phase, downloaded, total, error, startUpdate, dismiss } = useAppUpdateStore();
  const isWorking = phase === 'downloading' || phase === 'installing';
  // A mandatory release can't be closed in any phase. An optional one can't be closed from here
  // while it downloads or installs, but the progress card has its own cancel button, which calls
  // dismiss directly. That only sets the phase to idle: the running step goes on, and the dialog
  // returns when the installation begins.
  const isClosable = !manifest.mandatory && !isWorking;
  const percent = percentOf(downloaded, total);

  // The dismiss keys are registered in every phase, so the check has to happen here, when the key
  // is pressed.
  const closeIfAllowed = () => {
    if (isClosable) dismiss();
  };
  useDismissKeys(closeIfAllowed);
  useFocusInside(screen);

  return (
    <Layer>
      <div
        ref={screen}
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        className={styles.screen}
      >
        <header className={styles.head}>
          {isClosable && <IconBtn icon="back" title="Закрыть" onClick={dismiss} />}
          <h2 id={titleId} className={styles.title}>
            Обновление
          </h2>
        </header>

        <div className={styles.body}>
          <ReleaseCards manifest={manifest} total={total} />
          {phase === 'permission' && (
            <p className={styles.hint}>
              Разрешите установку приложений из этого источника в открывшихся настройках, затем вернитесь и нажмите
              «Разрешить и продолжить».
            </p>
          )}
          {phase === 'downloading' && (
            <UpdateProgress
              downloaded={downloaded}
              total={total}
              percent={percent}
              onCancel={manifest.mandatory ? undefined : dismiss}
            />
          )}
          {phase === 'installing' && <ReadyToInstall total={total} />}
          {phase === 'error' && <Failure message={error || UPDATE_FAILED} />}
        </div>

        <footer className={styles.foot}>
          <Btn
            className={cn(styles.main, phase === 'installing' && styles.done)}
            icon={isWorking ? undefined : buttonIcon(phase)}
            disabled={isWorking}
            onClick={() => void startUpdate()}
          >
            {isWorking && <span className={styles.spinner} />}
            <span>{buttonLabel(phase, percent)}</span>
          </Btn>
          {isClosable && phase !== 'permission' && (
            <Btn size="sm" variant="ghost" onClick={dismiss}>
              Обновить позже
            </Btn>
          )}
          <p className={styles.origin}>
            <TCIcon name="shield" size={14} />
            Загрузка из нашего источника · ТАВОЛЕН™
          </p>
        </footer>
      </div>
    </Layer>
  );
}

/**
 * Shown from the moment the package is handed to the system installer, where the user still has to
 * confirm. The size is left out if the download never reported a total.
 */
function ReadyToInstall({ total }: { total: number }) {
  return (
    <>
      <p className={styles.hint}>Запущен системный установщик. Подтвердите установку, чтобы продолжить.</p>
      <div className={cn(styles.card, styles.ready)}>
        <IconTile icon="check-single" tone="green" />
        <div>
          <b>Загрузка завершена</b>
          <p className={styles.muted}>
            {total > 0 && `${formatMegabytes(total)} МБ · `}
            готово к установке
          </p>
        </div>
      </div>
    </>
  );
}

/**
 * The message comes from the store, or is the general text if that is empty. The hint about a
 * package conflict is shown for every error, whatever the cause.
 */
function Failure({ message }: { message: string }) {
  return (
    <>
      <p role="alert" className={styles.error}>
        {message}
      </p>
      <p className={styles.hint}>
        Если установщик сообщил о конфликте с уже установленным пакетом, удалите установленный Таво.Чат и установите
        заново — это разовое действие после смены ключа подписи.
      </p>
    </>
  );
}

/**
 * Not used while a step is running, because the button shows a spinner then.
 */
const buttonIcon = (phase: UpdatePhase) => (phase === 'error' ? 'refresh' : 'download');

/**
 * The percentage matters only for the downloading phase and stays at 0 until the total is known.
 * The default covers "available", where the update has not been started.
 */
function buttonLabel(phase: UpdatePhase, percent: number): string {
  switch (phase) {
    case 'permission':
      return 'Разрешить и продолжить';
    case 'error':
      return 'Повторить';
    case 'downloading':
      return `Загрузка… ${percent}%`;
    case 'installing':
      return 'Установка…';
    default:
      return 'Обновить';
  }
}
