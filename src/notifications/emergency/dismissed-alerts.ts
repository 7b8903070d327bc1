/** The alerts that were closed on this device. They must not appear again, whether by push, socket or address. */

import { asRecord, entryOf } from '../../core/text/values';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import { bareAlertId } from '../push-content/push-data';

const STORAGE_KEY = 'chat-emergency-dismissed';
const KEPT_MS = 30 * 24 * 3_600_000;
const MAX_KEPT = 500;

export function isEmergencyDismissed(id: string): boolean {
  return isAhead(entryOf(asRecord(readLocalJson(STORAGE_KEY)), bareAlertId(id)));
}

export function markEmergencyDismissed(id: string): void {
  const bareId = bareAlertId(id);
  if (!bareId) return;
  const kept = Object.entries(asRecord(readLocalJson(STORAGE_KEY)))
    .filter(([, until]) => isAhead(until))
    .slice(-MAX_KEPT);
  storeLocalValue(STORAGE_KEY, JSON.stringify({ ...Object.fromEntries(kept), [bareId]: Date.now() + KEPT_MS }));
}

/** Calls the listener when another tab has closed an alert. Returns the function that removes the listener. */
export function onDismissedElsewhere(listener: () => void): () => void {
  const handleStorage = ({ key }: StorageEvent) => {
    if (key === STORAGE_KEY) listener();
  };
  window.addEventListener('storage', handleStorage);
  return () => window.removeEventListener('storage', handleStorage);
}

const isAhead = (until: unknown): boolean => Number(until) > Date.now();
