/** Keeps requests in the order of the user's changes. The service could otherwise finish an older one last. */

import { hurryOnClose } from '../page-closing';

/** Lets requests about the same things follow each other. Requests about other things do not wait. */
export function createTurns() {
  /** The last request about each thing, until it has an answer. */
  const requests = new Map<string, Promise<unknown>>();

  return {
    take<Reply>(keys: readonly string[], send: () => Promise<Reply>): Promise<Reply> {
      const request = sendAfter(
        keys.flatMap((key) => requests.get(key) ?? []),
        send,
      );
      for (const key of keys) requests.set(key, request);
      const forget = () => {
        for (const key of keys) if (requests.get(key) === request) requests.delete(key);
      };
      request.then(forget, forget);
      return request;
    },
  };
}

async function sendAfter<Reply>(earlier: readonly Promise<unknown>[], send: () => Promise<Reply>): Promise<Reply> {
  if (earlier.length > 0) await hurryOnClose((_, leaving) => Promise.race([Promise.allSettled(earlier), leaving]));
  return send();
}
