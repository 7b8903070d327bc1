import { Btn } from '../../ui/controls/Btn';
import { Modal } from '../../ui/layers/Modal';
import { EmojiPicture } from '../../ui/look/EmojiPicture';
import styles from './NotificationsSection.module.css';

/** Explains how to allow notifications again. A browser does not ask a second time after the user has refused. */
export function BlockedNotificationsModal({ onClose }: { onClose: () => void }) {
  return (
    <Modal title="Уведомления заблокированы" className={styles.blocked} onClose={onClose}>
      <p>Браузер заблокировал разрешение на уведомления. Чтобы их включить — откройте настройки браузера вручную:</p>
      <p>
        <b>Android Chrome:</b> Настройки → Конфиденциальность → Настройки сайтов → Уведомления
      </p>
      <p>
        <b>Десктоп:</b> <EmojiPicture emoji="🔒" /> Значок замка в адресной строке → Разрешить уведомления
      </p>
      <Btn className={styles.wide} onClick={onClose}>
        Понятно
      </Btn>
    </Modal>
  );
}
