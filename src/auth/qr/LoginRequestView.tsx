import { Btn } from '../../ui/controls/Btn';
import type { QrLoginRequest } from './qr-login-api';
import type { LoginDecision } from './use-login-decision';
import styles from './Qr.module.css';

interface LoginRequestViewProps {
  request: QrLoginRequest;
  decision: LoginDecision;
  question?: string;
}

/** Shows the device that wants to sign in, and the buttons to allow or refuse it. */
export function LoginRequestView({ request, decision, question }: LoginRequestViewProps) {
  const { isBusy, isDone, error, decide } = decision;
  return (
    <>
      <p className={styles.hint}>{isDone ? 'Запрос обработан' : 'Новое устройство'}</p>
      <b className={styles.device}>{request.deviceName ?? 'Новое устройство'}</b>
      {!isDone && (
        <>
          {question && <p className={styles.question}>{question}</p>}
          <div className={styles.actions}>
            <Btn variant="secondary" disabled={isBusy} onClick={() => void decide(request.requestId, false)}>
              Отклонить
            </Btn>
            <Btn data-guarded disabled={isBusy} onClick={() => void decide(request.requestId, true)}>
              Разрешить
            </Btn>
          </div>
        </>
      )}
      {error && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
    </>
  );
}
