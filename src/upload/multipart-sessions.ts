/** Direct uploads that the service knows of. Whatever ends one early, the service is told, so that it keeps no parts. */

import { dropMultipart, type MultipartSession } from './multipart-api';
import { UploadInterruptedError } from './upload-errors';

interface RunningSession extends MultipartSession {
  /** Stops the transfers of the session. */
  controller: AbortController;
  /** False once another account uses the page: the service would take its session for refused. */
  canSend: () => boolean;
}

const activeMultipartSessions = new Map<string, RunningSession>();
/** The service could not be told yet. */
const pendingMultipartAborts = new Map<string, RunningSession>();
let isListening = false;
let isPageHidden = false;

export function beginSession(session: RunningSession): void {
  activeMultipartSessions.set(session.sessionId, session);
  if (isListening) return;
  isListening = true;
  window.addEventListener('pagehide', () => {
    isPageHidden = true;
    for (const active of activeMultipartSessions.values()) void abortMultipartSession(active);
  });
  window.addEventListener('pageshow', () => {
    isPageHidden = false;
  });
  window.addEventListener('online', () => {
    for (const pending of pendingMultipartAborts.values()) void abortMultipartSession(pending);
  });
}

export const endSession = ({ sessionId }: MultipartSession): boolean => activeMultipartSessions.delete(sessionId);

/** Stops a session here and on the service. Never fails: a service that is out of reach is told later. */
export async function abortMultipartSession(session: RunningSession): Promise<void> {
  // Nothing to whoever has ended it already; to the others it was the page that went.
  session.controller.abort(new UploadInterruptedError());
  endSession(session);
  pendingMultipartAborts.set(session.sessionId, session);
  try {
    await dropMultipart(session, session.canSend);
    pendingMultipartAborts.delete(session.sessionId);
  } catch {
    // Still owed; the return of the network brings the next try.
  }
}

/** Resolves at once, unless the browser has put the page away: then when the user comes back to it. */
export function pageShown(): Promise<void> {
  if (!isPageHidden) return Promise.resolve();
  return new Promise((resolve) => window.addEventListener('pageshow', () => resolve(), { once: true }));
}
