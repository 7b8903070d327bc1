/** The direct uploads that the service knows. When one ends early, the service is told to delete its parts. */

import { dropMultipart, type MultipartSession } from './multipart-api';
import { UploadInterruptedError } from './upload-errors';

export interface RunningSession extends MultipartSession {
  /** Stops the transfers of this upload. */
  controller: AbortController;
}

/** An interrupted upload: the storage keeps its parts, and the next attempt sends only the missing ones. */
export interface KeptUpload {
  session: MultipartSession;
  finishedParts: Set<number>;
  /** Missing for a file that only the phone has. */
  file?: Blob;
}

/** The user may be without a network for long. After that time, the service may delete the parts. */
const KEPT_FOR_MS = 60 * 60_000;
const keptUploads = new Map<string, KeptUpload & { forget: () => void }>();

/** Keeps the parts of an interrupted upload for the next attempt with the same key. */
export function keepUpload(key: string, upload: KeptUpload & { session: RunningSession }): void {
  const drop = () => {
    if (keptUploads.delete(key)) void abortMultipartSession(upload.session);
  };
  const timer = setTimeout(drop, KEPT_FOR_MS);
  keptUploads.set(key, { ...upload, forget: () => (clearTimeout(timer), drop()) });
}

/**
 * The upload that this file continues. If the user has chosen another file since, or a new version of it, the storage
 * would join parts of both. So the old parts are deleted.
 */
export function takeKeptUpload(key: string, file: Blob | undefined): KeptUpload | undefined {
  const kept = keptUploads.get(key);
  if (kept?.file !== file) forgetKeptUpload(key);
  return keptUploads.delete(key) ? kept : undefined;
}

/** For uploads that the user has cancelled while they were interrupted. */
export const forgetKeptUpload = (key: string): void => keptUploads.get(key)?.forget();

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
    await dropMultipart(session);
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
