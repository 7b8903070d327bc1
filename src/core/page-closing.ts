/** A browser that replaces the page breaks off its requests before the second event. The first one may be missing. */
const CLOSING_EVENTS = ['beforeunload', 'pagehide'] as const;

/**
 * Runs work whose result must still reach the service when the page closes. `closing` resolves at that moment: from then
 * on, only what is sent at once arrives, so the work must wait for nothing else.
 */
export async function hurryOnClose<T>(work: (closing: Promise<void>) => Promise<T>): Promise<T> {
  let close = () => {};
  const closing = new Promise<void>((resolve) => (close = resolve));
  // Who is asked whether to close the page may stay. Then the work goes on as before.
  const end = ({ defaultPrevented }: Event) => void (defaultPrevented || close());
  for (const event of CLOSING_EVENTS) window.addEventListener(event, end);
  try {
    return await work(closing);
  } finally {
    for (const event of CLOSING_EVENTS) window.removeEventListener(event, end);
  }
}
