import { momentFormat } from '../../core/stores/date-formats';
import { Btn } from '../../ui/controls/Btn';
import { Modal } from '../../ui/layers/Modal';
import type { SystemNotice } from './system-notice';
import styles from './SystemNotificationModal.module.css';

/** Shows a message of the service that the user has to read. */
export function SystemNotificationModal({ notice, onClose }: { notice: SystemNotice; onClose: () => void }) {
  const { title, body, accountLabel, at } = notice;
  const meta = [accountLabel, at && timeText(at)].filter(Boolean).join(' · ');
  return (
    <Modal title={title} className={styles.dialog} isKept onClose={onClose}>
      <p className={styles.text}>{body}</p>
      {meta && <p className={styles.meta}>{meta}</p>}
      <Btn className={styles.button} onClick={onClose}>
        Понятно
      </Btn>
    </Modal>
  );
}

/** Senders may write the time in any words. Only an ISO time is reformatted. */
function timeText(at: string): string {
  const date = new Date(at);
  if (!/^\d{4}-\d{2}-\d{2}T/.test(at) || Number.isNaN(date.getTime())) return at;
  return MOMENT.format(date);
}

const MOMENT = momentFormat({ dateStyle: 'short', timeStyle: 'short' });
