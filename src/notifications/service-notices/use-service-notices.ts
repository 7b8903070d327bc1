/*
 * Keeps the announcements current and leaves out the ones that were closed. Both states start from
 * local storage, so the first render needs no request. Polling then replaces the list, and storage
 * events bring in what was closed in other tabs.
 */
import { useEffect, useState } from 'react';
import { onReturn } from '../../core/on-return';
import {
  readDismissedNoticeKeys,
  readKeptNotices,
  type ServiceNotice,
  serviceNoticeKey,
  storeDismissedNoticeKeys,
  SYSTEM_NOTICES_DISMISSED_KEY,
} from './service-notices';
import { fetchServiceNotices } from './service-notices-api';

const POLL_MS = 30_000;

/** The announcements that the user has not closed, and a function that closes one. */
export function useServiceNotices() {
  const [notices, setNotices] = useState<readonly ServiceNotice[]>(readKeptNotices);
  const [dismissed, setDismissed] = useState(readDismissedNoticeKeys);

  useEffect(() => pollNotices(setNotices), []);
  useEffect(() => {
    const handleStorage = ({ key }: StorageEvent) => {
      // The key is null when the whole storage was cleared. The browser sends this event only to
      // other documents, so dismiss has to update the state of its own tab itself.
      if (key === null || key === SYSTEM_NOTICES_DISMISSED_KEY) setDismissed(readDismissedNoticeKeys());
    };
    window.addEventListener('storage', handleStorage);
    return () => window.removeEventListener('storage', handleStorage);
  }, []);

  const dismiss = (notice: ServiceNotice) => {
    // Storage is read again because another tab may have added keys, and the keys in the state are
    // merged in as well.
    setDismissed(storeDismissedNoticeKeys([...readDismissedNoticeKeys(), ...dismissed, serviceNoticeKey(notice)]));
  };
  // A notice that may not be closed stays visible even if its key is stored.
  const visible = notices.filter((notice) => !notice.dismissible || !dismissed.includes(serviceNoticeKey(notice)));
  return { notices: visible, dismiss };
}

/** Requests the announcements regularly while the page is visible. */
function pollNotices(onNotices: (notices: ServiceNotice[]) => void): () => void {
  let isAsking = false;
  let isOver = false;
  const ask = async () => {
    // A slow request may outlast the interval, and this keeps a second one from starting beside
    // it.
    if (isAsking || document.hidden) return;
    isAsking = true;
    try {
      const notices = await fetchServiceNotices();
      // An answer that arrives after the cleanup is not passed on.
      if (!isOver) onNotices(notices);
    } catch {
      // The last received list stays.
    }
    isAsking = false;
  };
  void ask();
  const timer = setInterval(() => void ask(), POLL_MS);
  const stopWaiting = onReturn(() => void ask());
  return () => {
    isOver = true;
    clearInterval(timer);
    stopWaiting();
  };
}
