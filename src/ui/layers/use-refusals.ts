import { useCallback, useState } from 'react';
import { Refusal, useToastIfLeft } from './refusals';

/** Resolves with the failure that the user was told of. */
export type Attempt = (work: () => Promise<void>) => Promise<Refusal | null>;
export type Refusals = ReturnType<typeof useRefusals>;

/** Keeps the last failure, to show it as one line. Every new attempt clears it first. */
export function useRefusals() {
  const [refusal, setRefusal] = useState<Refusal | null>(null);
  const toastIfLeft = useToastIfLeft();

  /** For reading: what could not be loaded matters only on this screen. */
  const attemptLoad = useCallback(async (work: () => Promise<void>): Promise<Refusal | null> => {
    setRefusal(null);
    try {
      await work();
      return null;
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      setRefusal(error);
      return error;
    }
  }, []);

  /** For changes. The user also learns of a failure after leaving the screen. */
  const attempt = useCallback<Attempt>(
    async (work) => {
      const failure = await attemptLoad(work);
      if (failure) toastIfLeft(failure.message, failure);
      return failure;
    },
    [attemptLoad, toastIfLeft],
  );

  const forget = useCallback(() => setRefusal(null), []);
  return { refusal, attempt, attemptLoad, forget };
}
