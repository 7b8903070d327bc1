/** The direct uploads that the service knows. When one ends early, the service is told to delete its parts. */

import { dropMultipart, type MultipartSession } from './multipart-api';
import { UploadInterruptedError } from './upload-errors';

interface RunningSession extends MultipartSession {
  /** Stops the transfers of this upload. */
  controller: AbortController;
  /**
   * Returns false when another account uses the page. A refusal of the request would then end that account's session.
   */
  canSend: () => boolean;
}

const activeMultipartSessions = new Map<string, RunningSession>();
/** Cancelled uploads that the service has not been told about. */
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

/**
 * Cancels an upload on this device and on the service. Never fails. If the service cannot be reached, it is told later.
 */
export async function abortMultipartSession(session: RunningSession): Promise<void> {
  // This has no effect when the upload has already been cancelled. Otherwise the reason is that the page is closing.
  session.controller.abort(new UploadInterruptedError());
  endSession(session);
  pendingMultipartAborts.set(session.sessionId, session);
  try {
    await dropMultipart(session, session.canSend);
    pendingMultipartAborts.delete(session.sessionId);
  } catch {
    // The next attempt comes when the network returns.
  }
}

/**
 * Resolves when the page is visible to the browser. A page in the browser's back cache has to wait until the user
 * returns.
 */
export function pageShown(): Promise<void> {
  if (!isPageHidden) return Promise.resolve();
  return new Promise((resolve) => window.addEventListener('pageshow', () => resolve(), { once: true }));
}
