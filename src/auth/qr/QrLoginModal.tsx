import { useState } from 'react';
import { Modal } from '../../ui/layers/Modal';
import { Tabs } from '../../ui/controls/Tabs';
import { QrLoginCodePanel } from './QrLoginCodePanel';
import { QrLoginScanPanel } from './QrLoginScanPanel';
import styles from './Qr.module.css';

const TABS = [
  { id: 'show', label: 'Показать код' },
  { id: 'scan', label: 'Сканировать' },
];

/** Signs in a new device, with a code from this device or from the new one. */
export function QrLoginModal({ onClose }: { onClose: () => void }) {
  const [tab, setTab] = useState('show');
  return (
    <Modal title="Вход по QR-коду" className={styles.modal} onClose={onClose}>
      <Tabs label="Способ входа" tabs={TABS} activeId={tab} onPick={setTab} />
      <div className={styles.panel}>{tab === 'show' ? <QrLoginCodePanel /> : <QrLoginScanPanel />}</div>
    </Modal>
  );
}
