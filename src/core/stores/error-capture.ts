/*
 * Listens on the window for uncaught errors and unhandled promise rejections, and pushes both to
 * the error log store. A rejection can carry any value, so it is first turned into text, which
 * also decides whether it is ignored.
 */
import { useErrorLogStore } from './error-log';

/** Harmless failures of older plugins in the phone shell. */
const IGNORED_REJECTION = /setPhotoOptions failed|group_create_failed/i;

/** Writes uncaught errors to the error journal. To be called once at start. */
export function captureUncaughtErrors(): void {
  const { push } = useErrorLogStore.getState();

  window.addEventListener('error', ({ message, error, filename, lineno, colno }) => {
    const source = filename ? `${filename}:${lineno}:${colno}` : 'window.onerror';
    push({ message, stack: stackOf(error), source });
  });

  window.addEventListener('unhandledrejection', (event) => {
    const reason: unknown = event.reason;
    const text = describeReason(reason);
    if (IGNORED_REJECTION.test(text)) {
      // Also keeps the browser from reporting the rejection in the console.
      event.preventDefault();
      return;
    }
    // For an `Error`, `text` includes the stack, which is pushed separately.
    const message = reason instanceof Error ? reason.message : text;
    push({ message: message || 'Unhandled rejection', stack: stackOf(reason), source: 'unhandledrejection' });
  });
}

const stackOf = (error: unknown) => (error instanceof Error ? error.stack : undefined);

function describeReason(reason: unknown): string {
  if (reason instanceof Error) return `${reason.message}\n${reason.stack}`;
  if (typeof reason === 'string') return reason;
  try {
    // `JSON.stringify` gives `undefined` for `undefined` or a function, and throws on cycles.
    return JSON.stringify(reason) ?? String(reason);
  } catch {
    return String(reason);
  }
}
