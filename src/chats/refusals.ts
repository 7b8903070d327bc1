/** Shows the user what has failed. */

import { useCallback, useState } from 'react';
import { messageOf } from '../core/api/api-errors';
import { showInAppToast } from '../ui/layers/in-app-toast';

/** `message` says what failed. `reason` is the service's explanation, if it is written for users. */
export class Refusal extends Error {
  readonly reason: string | undefined;

  constructor(message: string, cause?: unknown) {
    super(message, { cause });
    this.name = 'Refusal';
    this.reason = messageOf(cause, '') || undefined;
  }
}

/** Waits for a call. A failure becomes a `Refusal` with this message. */
export async function orRefuse<Reply>(message: string, call: Promise<Reply>): Promise<Reply> {
  try {
    return await call;
  } catch (error) {
    throw new Refusal(message, error);
  }
}

/** Like `orRefuse`, but the service's own explanation is the message. `fallback` is used when there is none. */
export async function orQuoteService<Reply>(fallback: string, call: Promise<Reply>): Promise<Reply> {
  try {
    return await call;
  } catch (error) {
    throw new Refusal(messageOf(error, fallback));
  }
}

/** Shows a failure as a toast, with the service's reason if there is one. */
export function toastRefusal(title: string, error: unknown): void {
  showInAppToast({ title, body: messageOf(error, 'Попробуйте ещё раз'), tone: 'error' });
}

export type Attempt = (work: () => Promise<void>) => Promise<void>;

/** Keeps the last failure, to show it as one line. Every new attempt clears it first. */
export function useRefusals() {
  const [refusal, setRefusal] = useState<Refusal | null>(null);

  const attempt = useCallback<Attempt>(async (work) => {
    setRefusal(null);
    try {
      await work();
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      setRefusal(error);
    }
  }, []);

  const forget = useCallback(() => setRefusal(null), []);
  return { refusal, attempt, forget };
}
