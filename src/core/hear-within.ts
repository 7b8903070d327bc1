/** Resolves with whether the listener was called within this time. `listen` returns a function that stops it. */
export const hearWithin = (limitMs: number, listen: (listener: () => void) => () => void): Promise<boolean> =>
  new Promise((resolve) => {
    const end = (isHeard: boolean) => {
      clearTimeout(timer);
      stop();
      resolve(isHeard);
    };
    const timer = setTimeout(end, limitMs, false);
    const stop = listen(() => end(true));
  });
