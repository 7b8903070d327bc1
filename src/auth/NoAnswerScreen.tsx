import { useIsFetching } from '@tanstack/react-query';
import { useEffect } from 'react';
import { ME_QUERY_KEY } from '../core/api/query-client';
import { onReturn } from '../core/on-return';
import { Btn } from '../ui/controls/Btn';
import { useDelayedFlag } from '../ui/hooks/use-delayed-flag';
import { confirmCurrentUser } from './current-user-query';
import { GateFrame } from './GateFrame';
import styles from './AuthGateScreen.module.css';

const RETRY_MS = 4000;
const NOTICED_MS = 300;

/** Shown when the service does not answer who is signed in. */
export function NoAnswerScreen() {
  const isAsking = useIsFetching({ queryKey: ME_QUERY_KEY }) > 0;
  useEffect(() => onReturn(confirmCurrentUser), []);
  useEffect(() => {
    if (isAsking) return;
    const timer = setTimeout(confirmCurrentUser, RETRY_MS);
    return () => clearTimeout(timer);
  }, [isAsking]);
  // A quick refusal must not make the button blink.
  const isTrying = useDelayedFlag(isAsking ? 'asking' : null, NOTICED_MS);
  return <NoConnection isTrying={isTrying} onRetry={confirmCurrentUser} />;
}

/** Says that there is no connection, with a button for the next attempt. */
export function NoConnection({ isTrying = false, onRetry }: { isTrying?: boolean; onRetry: () => void }) {
  return (
    <GateFrame hasLogo>
      <p role="alert" className={styles.text}>
        Нет связи с сервером. Проверьте подключение и попробуйте ещё раз.
      </p>
      <Btn className={styles.wide} disabled={isTrying} onClick={onRetry}>
        {isTrying ? 'Проверяем…' : 'Повторить'}
      </Btn>
    </GateFrame>
  );
}
