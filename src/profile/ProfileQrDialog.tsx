/*
 * Shows the web address of a profile as a QR code and as a read-only field that selects its whole
 * text on focus, ready to be copied by hand.
 */
import { QrCode } from '../auth/qr/QrCode';
import { getChatWebBase } from '../core/connection/bases';
import { handlePath } from '../message/text/link-builder';
import { Btn } from '../ui/controls/Btn';
import { Input } from '../ui/controls/Input';
import { Modal } from '../ui/layers/Modal';
import styles from './ProfileDialogs.module.css';

/** The address of a profile as a QR code. */
export function ProfileQrDialog({ login, onClose }: { login: string; onClose: () => void }) {
  const url = getChatWebBase() + handlePath({ handle: login.replace(/^@+/, ''), kind: 'chat' });
  return (
    <Modal isQuestion title="QR-код" className={styles.dialog} onClose={onClose}>
      <div className={styles.code}>
        <QrCode value={url} size={220} />
      </div>
      <Input readOnly label="Ссылка на профиль" value={url} onFocus={({ target }) => target.select()} />
      <Btn variant="soft" onClick={onClose}>
        Закрыть
      </Btn>
    </Modal>
  );
}
