import { isPageHeld } from '../platform/browser/page-hold';

/** A browser that replaces the page breaks off its requests before the second event. The first one may be missing. */
const CLOSING_EVENTS = ['beforeunload', 'pagehide'] as const;

/**
 * Runs work whose result must still reach the service when the page closes. `closing` resolves at that moment: from then
 * on, only what is sent at once arrives, so the work must wait for nothing else. Who is asked whether to close the page may
 * stay. `leaving` resolves only when that is out of the question, for work that must not hurry in vain.
 */
export async function hurryOnClose<T>(
  work: (closing: Promise<void>, leaving: Promise<void>) => Promise<T>,
): Promise<T> {
  let close = () => {};
  let leave = () => {};
  const closing = new Promise<void>((resolve) => (close = resolve));
  const leaving = new Promise<void>((resolve) => (leave = resolve));
  const end = ({ type }: Event) => {
    close();
    if (type === 'pagehide' || !isPageHeld()) leave();
  };
  for (const event of CLOSING_EVENTS) window.addEventListener(event, end);
  try {
    return await work(closing, leaving);
  } finally {
    for (const event of CLOSING_EVENTS) window.removeEventListener(event, end);
  }
}
