/** Decides when and how often a failed request is repeated. */

import { isRefused } from '../../core/api/api-errors';
import { SecretTextError } from './message-body';

export const MAX_TRIES = 10;

/** Whether another attempt can succeed: when there was no answer, or while the service is overloaded or down. */
export const isRetryableSendError = (error: unknown): boolean =>
  !(error instanceof SecretTextError) && !isRefused(error);

/** Adds the number of attempts to the last error. */
export function withAttempts(error: unknown, attempts: number): Error & { attempts: number } {
  return Object.assign(error instanceof Error ? error : new Error(String(error)), { attempts });
}
