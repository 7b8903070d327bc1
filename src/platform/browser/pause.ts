/** Resolves after this time. Without one, whatever is due already runs first. */
export const pause = (ms = 0): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));
