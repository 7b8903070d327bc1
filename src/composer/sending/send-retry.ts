/** When and how often a request is repeated that somebody waits for. */

import { errorStatus } from '../../core/api/api-errors';
import { SecretTextError } from './message-body';

export const MAX_TRIES = 10;

/** Whether a failed send may go better next time: without an answer, and while the service is overloaded or down. */
export function isRetryableSendError(error: unknown): boolean {
  if (error instanceof SecretTextError) return false;
  const status = errorStatus(error) ?? 0;
  return status === 0 || status === 408 || status === 429 || status >= 500;
}

export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** The error that ends the tries tells how many there were. */
export function withAttempts(error: unknown, attempts: number): Error & { attempts: number } {
  return Object.assign(error instanceof Error ? error : new Error(String(error)), { attempts });
}

/** What the browser knows of its network; the service may be out of reach all the same. */
export const isBrowserOffline = (): boolean => navigator.onLine === false;
