/*
 * Sends one decision at a time into a small state for the view: busy during the call, then either
 * done or an error. A failed call is caught here and becomes text.
 */
import { useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
import { useIsShown } from '../../ui/hooks/use-is-shown';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { approveQrLogin, cancelQrLogin } from './qr-login-api';

export interface LoginDecision {
  isBusy: boolean;
  isDone: boolean;
  error: string;
  decide: (requestId: string, isAllowed: boolean) => Promise<void>;
}

const OPEN = { isBusy: false, isDone: false, error: '' };

/** Sends the user's decision to allow or refuse a new device. */
export function useLoginDecision(failure: string): LoginDecision {
  const [state, setState] = useState(OPEN);
  const isShown = useIsShown();

  const decide = async (requestId: string, isAllowed: boolean) => {
    // Starting from `OPEN` also removes the error of an earlier attempt.
    setState({ ...OPEN, isBusy: true });
    try {
      await (isAllowed ? approveQrLogin(requestId) : cancelQrLogin(requestId));
      setState({ ...OPEN, isDone: true });
    } catch (error) {
      const reason = messageOf(error, failure);
      setState({ ...OPEN, error: reason });
      // The ref is read after the call has ended. If the view is gone by then, its `error` would
      // reach nobody, so a toast tells the user.
      if (!isShown.current) showInAppToast({ title: 'Вход на новом устройстве', body: reason, tone: 'error' });
    }
  };

  return { ...state, decide };
}
