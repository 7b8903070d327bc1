import { useEffect, useEffectEvent, useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
import { pause } from '../../platform/browser/pause';
import type { QrLoginSession } from './qr-login-api';

export interface ShownCodeRules {
  open: () => Promise<QrLoginSession>;
  /** Asks for the status of the request. */
  check: (session: QrLoginSession) => Promise<string>;
  checkEveryMs: number;
  checkFailure: string;
  /** Texts for codes that did not lead to a sign-in, by status. */
  endings: Record<string, string>;
  /** Cancels an open code when it is no longer shown. */
  withdraw?: (session: QrLoginSession) => void;
}

export interface ShownCode {
  session: QrLoginSession | null;
  status: string;
  error: string;
}

const OPENING: ShownCode = { session: null, status: 'pending', error: '' };

/** Creates a sign-in code at once and checks it until it is used or has expired. `renew` replaces it by a new one. */
export function useShownCode(rules: ShownCodeRules): ShownCode & { renew: () => void } {
  const [code, setCode] = useState(OPENING);
  const [attempt, setAttempt] = useState(0);

  const show = useEffectEvent(async (closing: AbortSignal) => {
    const report = (news: Partial<ShownCode>) => {
      if (!closing.aborted) setCode((known) => ({ ...known, error: '', ...news }));
    };
    try {
      const session = await rules.open();
      report({ session });
      await watch(session, rules, closing, report);
    } catch (error) {
      report({ error: messageOf(error, 'Не удалось создать код') });
    }
  });

  useEffect(() => {
    const closing = new AbortController();
    void show(closing.signal);
    return () => closing.abort();
  }, [attempt]);

  const renew = () => {
    setCode(OPENING);
    setAttempt((count) => count + 1);
  };
  return { ...code, renew };
}

async function watch(
  session: QrLoginSession,
  { check, checkEveryMs, checkFailure, endings, withdraw }: ShownCodeRules,
  closing: AbortSignal,
  report: (news: Partial<ShownCode>) => void,
): Promise<void> {
  let status = 'pending';
  const handlePageHide = () => withdraw?.(session);
  window.addEventListener('pagehide', handlePageHide);
  while (status === 'pending' && !closing.aborted) {
    try {
      status = await check(session);
      report({ status, error: endings[status] });
    } catch (error) {
      report({ error: messageOf(error, checkFailure) });
    }
    if (status === 'pending') await pause(checkEveryMs, closing);
  }
  window.removeEventListener('pagehide', handlePageHide);
  if (status === 'pending') withdraw?.(session);
}
