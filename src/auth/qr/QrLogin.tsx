/*
 * Offers two ways to sign in, one tab each: reading a code from a signed-in device, or showing one
 * here. Text from the scanner view goes to `signInWith`, which sorts it by its form, exchanges it
 * and then leaves the page.
 */
import { useState } from 'react';
import { leavePage } from '../../core/connection/leave-page';
import { Btn } from '../../ui/controls/Btn';
import { Tabs } from '../../ui/controls/Tabs';
import { normalizePairingCode, parseQrLoginPayload } from './pairing-code';
import { exchangeQrLogin, exchangeQrLoginCode } from './qr-login-api';
import { QrLoginCodeGenerator } from './QrLoginCodeGenerator';
import { QrScannerView } from './QrScannerView';
import styles from './Qr.module.css';

const TABS = [
  { id: 'scan', label: 'Сканировать' },
  { id: 'show', label: 'Показать код' },
];

/** Signs this device in with the help of another device that is already signed in. */
export function QrLogin({ onBack }: { onBack: () => void }) {
  const [tab, setTab] = useState('scan');
  return (
    <>
      <h1 className={styles.title}>Вход по QR-коду</h1>
      <Tabs label="Способ входа" tabs={TABS} activeId={tab} onPick={setTab} className={styles.tabs} />
      <div className={styles.panel}>
        {tab === 'scan' ? (
          <QrScannerView hint="Отсканируйте QR или введите код с авторизованного устройства." onDetected={signInWith} />
        ) : (
          <QrLoginCodeGenerator />
        )}
        <Btn variant="ghost" onClick={onBack}>
          Назад
        </Btn>
      </div>
    </>
  );
}

async function signInWith(text: string): Promise<void> {
  const payload = parseQrLoginPayload(text);
  // An "approve" code comes from a device that itself waits to be let in, so it cannot sign this
  // one in.
  if (payload?.mode === 'approve') throw new Error('Этот QR-код нужно сканировать на авторизованном устройстве');
  // Text that is no QR payload may still be a pairing code. Only when both readings fail is it
  // turned down, before any exchange.
  if (!payload && !normalizePairingCode(text)) throw new Error('Это не QR-код или код входа Таво.Чат');
  await (payload ? exchangeQrLogin(text) : exchangeQrLoginCode(text));
  // Reached only after a successful exchange, since a failed one throws and leaves the user here.
  await leavePage('/');
}
