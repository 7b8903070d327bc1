/** Shows the user what has failed. */

import { useCallback } from 'react';
import { messageOf } from '../../core/api/api-errors';
import type { Chat } from '../../core/records/chat';
import { useIsShown } from '../hooks/use-is-shown';
import { showInAppToast } from './in-app-toast';

/** `message` says what failed. `reason` is the service's explanation, if it is written for users. */
export class Refusal extends Error {
  readonly reason: string | undefined;

  constructor(message: string, cause?: unknown) {
    super(message, { cause });
    this.name = 'Refusal';
    const reason = (cause instanceof Refusal && cause.reason) || messageOf(cause, '');
    // Several callers may have described the same failure.
    this.reason = reason === message ? undefined : reason || undefined;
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

/** Shows a failure as a toast, with the service's reason if there is one. A toast with the same id is replaced. */
export function toastRefusal(title: string, error: unknown, id?: string): void {
  const { reason = 'Попробуйте ещё раз' } = new Refusal(title, error);
  showInAppToast({ id, title, body: reason, tone: 'error' });
}

const NAMED = 3;

/** Names the chats that could not be changed, so that failures of several changes differ: "Не удалось удалить: Анна". */
export function toastChatsRefusal(title: string, chats: readonly Chat[], error: unknown): void {
  const names = chats.slice(0, NAMED).map(({ name }) => name);
  const rest = chats.length > NAMED ? ` и ещё ${chats.length - NAMED}` : '';
  toastRefusal(`${title}: ${names.join(', ')}${rest}`, error);
}

/**
 * For changes whose failure the screen itself shows. The returned function shows it as a toast if the user has left the
 * screen by then.
 */
export function useToastIfLeft(): typeof toastRefusal {
  const isShown = useIsShown();
  return useCallback((...failure) => void (isShown.current || toastRefusal(...failure)), [isShown]);
}
