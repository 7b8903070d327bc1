/**
 * Turns the error of a failed socket connection into a status text and a flag for a refused
 * session. The first match decides, and a text that matches nothing is shown as it is.
 */
const SIGN_IN_REFUSED = /401|403|423|unauthorized|forbidden|auth|blocked|account[_ ]locked|session[_ ]invalid/i;
const NETWORK_FAILED = /xhr|transport|network|ECONNREFUSED|ENOTFOUND/i;

interface SocketConnectProblem {
  /** The text for the status line. */
  message: string;
  /** The service no longer accepts this session. */
  isSignInRefused: boolean;
}

export function describeSocketConnectError(error: unknown, address: string): SocketConnectProblem {
  const text = error instanceof Error ? error.message : String(error);
  // This test comes first because a text can match both patterns: "xhr 401" counts as a refusal,
  // not as a network failure.
  if (SIGN_IN_REFUSED.test(text)) {
    const message = 'Auth failed (401) — нет куки TavToken или неверный Bearer token';
    return { message, isSignInRefused: true };
  }
  return { message: describeNetworkError(text, address), isSignInRefused: false };
}

function describeNetworkError(text: string, address: string): string {
  if (NETWORK_FAILED.test(text)) return `Сеть недоступна или сервер не запущен (${address})`;
  if (/timeout/i.test(text)) return `Таймаут подключения к ${address}`;
  return text;
}
