/** Telling the user what did not work. */

import { useCallback, useState } from 'react';
import { messageOf } from '../core/api/api-errors';
import { showInAppToast } from '../ui/layers/in-app-toast';

/** `message` says what did not work; `reason` says why, when the service said so in words for people. */
export class Refusal extends Error {
  readonly reason: string | undefined;

  constructor(message: string, cause?: unknown) {
    super(message, { cause });
    this.name = 'Refusal';
    this.reason = messageOf(cause, '') || undefined;
  }
}

/** Waits for a call; a failure is told in these words. */
export async function orRefuse<Reply>(message: string, call: Promise<Reply>): Promise<Reply> {
  try {
    return await call;
  } catch (error) {
    throw new Refusal(message, error);
  }
}

/** The same, where the service explains itself: its own words come first, and these only without any. */
export async function orQuoteService<Reply>(fallback: string, call: Promise<Reply>): Promise<Reply> {
  try {
    return await call;
  } catch (error) {
    throw new Refusal(messageOf(error, fallback));
  }
}

/** Tells of a failure over the app, with the service's reason where it gave one. */
export function toastRefusal(title: string, error: unknown): void {
  showInAppToast({ title, body: messageOf(error, 'Попробуйте ещё раз'), tone: 'error' });
}

export type Attempt = (work: () => Promise<void>) => Promise<void>;

/** One line for what did not work. Every new attempt clears it first. */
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
