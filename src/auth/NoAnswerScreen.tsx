import { useIsFetching } from '@tanstack/react-query';
import { useEffect } from 'react';
import { ME_QUERY_KEY } from '../core/api/query-client';
import { onReturn } from '../core/on-return';
import { Btn } from '../ui/controls/Btn';
import { confirmCurrentUser } from './current-user-query';
import { GateFrame } from './GateFrame';
import styles from './AuthGateScreen.module.css';

/** Shown when the service does not answer who is signed in. */
export function NoAnswerScreen() {
  const isAsking = useIsFetching({ queryKey: ME_QUERY_KEY }) > 0;
  useEffect(() => onReturn(confirmCurrentUser), []);
  return <NoConnection isTrying={isAsking} onRetry={confirmCurrentUser} />;
}

/** Says that there is no connection, with a button for the next attempt. */
export function NoConnection({ isTrying = false, onRetry }: { isTrying?: boolean; onRetry: () => void }) {
  return (
    <GateFrame hasLogo>
      <p role="alert" className={styles.text}>
        Нет связи с сервером. Проверьте подключение и попробуйте ещё раз.
      </p>
      <Btn className={styles.wide} disabled={isTrying} onClick={onRetry}>
        {isTrying ? 'Проверяем…' : 'Попробовать снова'}
      </Btn>
    </GateFrame>
  );
}
