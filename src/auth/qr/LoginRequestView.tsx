import { Btn } from '../../ui/controls/Btn';
import { LoginQuestion } from './LoginQuestion';
import type { QrLoginRequest } from './qr-login-api';
import { SignInBtn } from './SignInBtn';
import type { LoginDecision } from './use-login-decision';
import styles from './Qr.module.css';

interface LoginRequestViewProps {
  request: QrLoginRequest;
  decision: LoginDecision;
}

/** Shows the device that wants to sign in, and the buttons to allow or refuse it. */
export function LoginRequestView({ request, decision }: LoginRequestViewProps) {
  const { isBusy, isDone, error, decide } = decision;
  return (
    <>
      <p className={styles.hint}>{isDone ? 'Запрос обработан' : 'Новое устройство'}</p>
      <LoginQuestion request={request} isDecided={isDone} />
      {!isDone && (
        // Both look the same, because whoever has not asked for this sign-in must refuse it.
        <div className={styles.actions}>
          <Btn variant="secondary" disabled={isBusy} onClick={() => void decide(request.requestId, false)}>
            Отклонить
          </Btn>
          <SignInBtn variant="secondary" disabled={isBusy} onClick={() => void decide(request.requestId, true)}>
            Разрешить
          </SignInBtn>
        </div>
      )}
      {error && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
    </>
  );
}
