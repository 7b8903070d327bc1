/*
 * One piece of state decides between two views: the scanner while no request is held, and the
 * question about the found request after that. A failed lookup rejects through `onDetected`, so
 * the state stays null and the scanner remains open with the error.
 */
import { useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { findLoginRequest } from './find-login-request';
import { LoginRequestView } from './LoginRequestView';
import type { QrLoginRequest } from './qr-login-api';
import { QrScannerView } from './QrScannerView';
import { useLoginDecision } from './use-login-decision';

/** Reads the code of a new device, and asks the user whether to allow that device. */
export function QrLoginScanPanel() {
  const [request, setRequest] = useState<QrLoginRequest | null>(null);
  return request ? (
    <FoundRequest request={request} onScanAgain={() => setRequest(null)} />
  ) : (
    <QrScannerView
      hint="Отсканируйте QR или введите код с нового устройства."
      onDetected={async (text) => setRequest(await findLoginRequest(text))}
    />
  );
}

function FoundRequest({ request, onScanAgain }: { request: QrLoginRequest; onScanAgain: () => void }) {
  // The decision lives in this component, so "Сканировать ещё" discards it together with the view,
  // and the next request starts undecided.
  const decision = useLoginDecision('Не удалось обработать вход');
  return (
    <>
      <LoginRequestView request={request} decision={decision} />
      {decision.isDone && <Btn onClick={onScanAgain}>Сканировать ещё</Btn>}
    </>
  );
}
