import { useEffect, useState } from 'react';
import { leavePage } from '../../core/connection/leave-page';
import { messageOf } from '../../core/api/api-errors';
import { goToPage } from '../../core/page-address';
import { useCurrentUser } from '../use-current-user';
import { asRecord } from '../../core/text/values';
import { Btn } from '../../ui/controls/Btn';
import { GateFrame } from '../GateFrame';
import { ReplacedAccount } from './AccountHints';
import { requirePending } from './find-login-request';
import { LoginRequestView } from './LoginRequestView';
import { parseQrLoginPayload } from './pairing-code';
import { exchangeQrLogin, getQrLoginRequest, type QrLoginRequest } from './qr-login-api';
import { SignInBtn } from './SignInBtn';
import { useLoginDecision } from './use-login-decision';
import styles from './Qr.module.css';

const openApp = () => location.replace('/');

/** The page that every sign-in code leads to. Any camera app can open it. */
export function QrLoginApprovalPage() {
  useCurrentUser();
  const [address] = useState(() => location.href);
  const payload = parseQrLoginPayload(address);

  // The address signs somebody in, so it must not stay in the address bar or the history.
  useEffect(() => goToPage('/qr-login', { replace: true }), []);
  useEffect(() => {
    // The link of another code only changes the part after "#", which does not start a new page.
    const startAnew = () => location.reload();
    window.addEventListener('hashchange', startAnew);
    return () => window.removeEventListener('hashchange', startAnew);
  }, []);

  return (
    <GateFrame>
      <h1 className={styles.title}>Вход по QR-коду</h1>
      <div className={styles.panel}>
        {!payload && <Failure text="Некорректный QR-код" />}
        {payload?.mode === 'login' && <SignIn address={address} />}
        {payload?.mode === 'approve' && <Approval requestId={payload.requestId} />}
      </div>
    </GateFrame>
  );
}

/** Signs this browser in after the user has agreed. Asking is necessary, because anybody can send such a link. */
function SignIn({ address }: { address: string }) {
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState('');
  if (error) return <Failure text={error} />;

  const handleSignIn = async () => {
    setIsBusy(true);
    try {
      await exchangeQrLogin(address);
      await leavePage('/');
    } catch (failure) {
      setError(messageOf(failure, 'Не удалось войти по QR-коду'));
    }
  };
  return (
    <>
      <p className={styles.question}>Войти на этом устройстве в аккаунт, из которого показали код?</p>
      <ReplacedAccount />
      <div className={styles.actions}>
        <Btn variant="secondary" disabled={isBusy} onClick={openApp}>
          Отмена
        </Btn>
        <SignInBtn disabled={isBusy} onClick={() => void handleSignIn()}>
          Войти
        </SignInBtn>
      </div>
    </>
  );
}

/** Asks the signed-in user whether to allow the device that shows the code. */
function Approval({ requestId }: { requestId: string }) {
  const [request, setRequest] = useState<QrLoginRequest | null>(null);
  const [error, setError] = useState('');
  const decision = useLoginDecision('Не удалось обработать запрос');

  useEffect(() => {
    getQrLoginRequest(requestId)
      .then((found) => setRequest(requirePending(found)))
      .catch((failure: unknown) => setError(describeLookupFailure(failure)));
  }, [requestId]);

  if (error) return <Failure text={error} />;
  if (!request) return <p className={styles.hint}>Проверяем одноразовый код...</p>;
  return (
    <>
      <LoginRequestView request={request} decision={decision} />
      {decision.isDone && <p className={styles.hint}>Готово. Эту страницу можно закрыть.</p>}
      {/* A link in a message opens this page in place of the app. */}
      {(decision.isDone || decision.error) && <Btn onClick={openApp}>На главную</Btn>}
    </>
  );
}

function describeLookupFailure(error: unknown): string {
  if (asRecord(error).status === 401) return 'Откройте этот код на устройстве, где вы уже вошли в Таво.Чат';
  return messageOf(error, 'Не удалось проверить код');
}

function Failure({ text }: { text: string }) {
  return (
    <>
      <p role="alert" className={styles.error}>
        {text}
      </p>
      <Btn onClick={openApp}>На главную</Btn>
    </>
  );
}
