import { useEffect, useEffectEvent, useId, useRef } from 'react';
import { emitAppEvent, onAppEvent } from '../../core/events';
import { isAndroidApp } from '../../platform/app-kind';
import { acknowledgeNativeEmergencyAlertShown } from '../../platform/phone/emergency';
import { cn } from '../../ui/cn';
import { Btn } from '../../ui/controls/Btn';
import { Layer } from '../../ui/layers/Layer';
import { useFocusInside } from '../../ui/layers/use-focus-inside';
import { useModalDismiss } from '../../ui/layers/use-modal-dismiss';
import { bareAlertId } from '../push-content/push-data';
import styles from './Emergency.module.css';
import type { EmergencyAlert } from './emergency-alert';

interface EmergencyAlertScreenProps {
  alert: EmergencyAlert;
  isSounding: boolean;
  onClose: () => void;
  /** Ends the siren; the alert stays on screen. */
  onSilence: () => void;
}

/** Covers the whole app and tells who needs the user, and why. */
export function EmergencyAlertScreen({ alert, isSounding, onClose, onSilence }: EmergencyAlertScreenProps) {
  const { id, title, content } = alert;
  const screen = useRef<HTMLDivElement>(null);
  const textId = useId();
  useModalDismiss(screen, onClose);
  useFocusInside(screen);
  useSilencing(id, onSilence);
  useEffect(() => void emitAppEvent('chat-alert-shown'), []);
  useEffect(() => {
    if (!isAndroidApp() || !id) return;
    acknowledgeNativeEmergencyAlertShown(id).catch(() => {
      // Without this report the phone shows the alert a second time, which does no harm.
    });
  }, [id]);

  const handleClose = () => {
    onSilence();
    onClose();
  };
  return (
    <Layer>
      <div
        ref={screen}
        role="alertdialog"
        aria-modal="true"
        aria-labelledby={`${textId}-title`}
        aria-describedby={cn(`${textId}-reason`, content && `${textId}-content`)}
        tabIndex={-1}
        className={styles.screen}
      >
        <div className={styles.message}>
          <span className={cn(styles.mark, isSounding && styles.sounding)}>
            <svg width="52" height="52" viewBox="0 0 24 24" aria-hidden="true">
              <path d="M12 4.5v9M12 19.2h.01" />
            </svg>
          </span>
          <h2 id={`${textId}-title`}>Аварийная тревога</h2>
          <p id={`${textId}-reason`}>
            <Caller alert={alert} /> включил{alert.source === 'system' && 'а'} экстренную связь по причине{' '}
            <b>«{title || 'Экстренная связь'}»</b>
          </p>
          {content && (
            <p id={`${textId}-content`} className={styles.content}>
              {content}
            </p>
          )}
        </div>
        <Btn data-guarded className={styles.close} onClick={handleClose}>
          Отключить тревогу
        </Btn>
      </div>
    </Layer>
  );
}

function Caller({ alert: { source, senderUsername, senderLogin } }: { alert: EmergencyAlert }) {
  if (source === 'system') return 'Система';
  return (
    <>
      Пользователь <b>{senderUsername ?? 'Пользователь'}</b>
      {senderLogin && ` (@${senderLogin.replace(/^@/, '')})`}
    </>
  );
}

/** The volume-down key silences the siren. So does the alert screen of the phone itself. */
function useSilencing(id: string | undefined, onSilence: () => void): void {
  const silence = useEffectEvent(onSilence);
  useEffect(() => {
    const handleKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'AudioVolumeDown' && event.key !== 'VolumeDown') return;
      event.preventDefault();
      silence();
    };
    const stop = onAppEvent('chatEmergencySilenced', (detail) => {
      if (!detail?.id || bareAlertId(detail.id) === bareAlertId(id ?? '')) silence();
    });
    // The app lock stops key events, so this listener has to run before it.
    window.addEventListener('keydown', handleKeyDown, true);
    return () => {
      window.removeEventListener('keydown', handleKeyDown, true);
      stop();
    };
  }, [id]);
}
