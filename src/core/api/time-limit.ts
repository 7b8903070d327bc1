interface TimeLimit {
  signal: AbortSignal;
  /** To be called when the work has ended, also after a failure. */
  clear: () => void;
}

/** A signal that aborts when the caller's signal does, or after a time. Null sets no time limit. */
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
