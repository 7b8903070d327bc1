/** Asks the service who is signed in, once for everybody who waits for the answer. */

import { pause } from '../../platform/browser/pause';
import { isRecent } from '../is-recent';
import { retryDelay } from '../on-return';
import { isPassingStatus } from '../passing-status';
import { asRecord } from '../text/values';
import { watchDoubts } from './named-owner';

let askWhoIsSignedIn: () => Promise<unknown> = async () => null;

/** Sets the function that sends the question. It must pass the answer on by `awaitOwner`. */
export function setQuestion(ask: () => Promise<unknown>): void {
  askWhoIsSignedIn = ask;
}

let question: Promise<number | null> | undefined;
let failures = 0;
let failedAt = -Infinity;
/** Whether the service has refused the last question, because nobody is signed in. Valid until the next doubt. */
let isRefused = () => false;

/** The question that is under way. */
export const getQuestion = () => question;

export const isNobodyIn = (): boolean => isRefused();

/**
 * Resolves with the status of a refusal. A service that comes back must not be buried under questions, but nothing else
 * works before the answer, so the pauses stay short.
 */
export function askTogether(): Promise<number | null> {
  question ??= (async () => {
    const pauseMs = retryDelay(failures, 500, 4000);
    if (failures > 0 && isRecent(failedAt, pauseMs)) await pause(pauseMs - (Date.now() - failedAt));
    try {
      await askWhoIsSignedIn();
      failures = 0;
      return null;
    } catch (error) {
      const status = Number(asRecord(error).status) || null;
      isRefused = status !== null && !isTrouble(status) ? watchDoubts() : () => false;
      failures += 1;
      failedAt = Date.now();
      return status;
    } finally {
      question = undefined;
    }
  })();
  return question;
}

/** Whether the service may answer soon. Without any answer there is no network. */
export const isTrouble = (status: number | null): boolean => status !== null && isPassingStatus(status);
