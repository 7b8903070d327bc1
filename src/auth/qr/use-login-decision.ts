import { useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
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

  const decide = async (requestId: string, isAllowed: boolean) => {
    setState({ ...OPEN, isBusy: true });
    try {
      await (isAllowed ? approveQrLogin(requestId) : cancelQrLogin(requestId));
      setState({ ...OPEN, isDone: true });
    } catch (error) {
      setState({ ...OPEN, error: messageOf(error, failure) });
    }
  };

  return { ...state, decide };
}
