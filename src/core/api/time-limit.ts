export interface TimeLimit {
  signal: AbortSignal;
  /** To be called when the work has ended, however it did. */
  clear: () => void;
}

/** A signal that is aborted with the caller's one, or after a time; null sets no time. */
export function startTimeLimit(caller: AbortSignal | null | undefined, timeoutMs: number | null): TimeLimit {
  const controller = new AbortController();
  const follow = () => controller.abort(caller?.reason);
  const giveUp = () => controller.abort(new DOMException('Сервер не ответил вовремя', 'TimeoutError'));

  if (caller?.aborted) follow();
  caller?.addEventListener('abort', follow);
  const timer = timeoutMs === null ? undefined : setTimeout(giveUp, timeoutMs);
  return {
    signal: controller.signal,
    clear: () => {
      clearTimeout(timer);
      caller?.removeEventListener('abort', follow);
    },
  };
}
