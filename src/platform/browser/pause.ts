/**
 * Resolves after this time, or as soon as the signal is aborted. Without a time, whatever is due already runs first.
 */
export const pause = (ms = 0, signal?: AbortSignal): Promise<void> =>
  new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', end);
      resolve();
    };
    const timer = setTimeout(end, signal?.aborted ? 0 : ms);
    signal?.addEventListener('abort', end);
  });
