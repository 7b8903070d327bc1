/** Decides when and how often a failed request is repeated. */

import { errorStatus } from '../../core/api/api-errors';
import { SecretTextError } from './message-body';

export const MAX_TRIES = 10;

/** Whether another attempt can succeed: when there was no answer, or while the service is overloaded or down. */
export function isRetryableSendError(error: unknown): boolean {
  if (error instanceof SecretTextError) return false;
  const status = errorStatus(error) ?? 0;
  return status === 0 || status === 408 || status === 429 || status >= 500;
}

export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** Adds the number of attempts to the last error. */
export function withAttempts(error: unknown, attempts: number): Error & { attempts: number } {
  return Object.assign(error instanceof Error ? error : new Error(String(error)), { attempts });
}

/** Whether the browser reports that it is offline. Even when it is online, the service can be unavailable. */
export const isBrowserOffline = (): boolean => navigator.onLine === false;
