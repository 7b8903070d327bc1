/** Rings each reminder once, at its time. A phone shows reminders by itself. In a browser the open page does. */

import { onReturn } from '../core/on-return';
import { isSameData } from '../core/text/same-data';
import { isNativeApp } from '../platform/app-kind';
import { cancelLocalNotifications, scheduleLocalNotification } from '../platform/local-notifications';
import type { Reminder } from './note-records';
import { requestOpenNotes } from './notes-target';
import { useNotesStore } from './notes-store';
import { loadAllNotes } from './notes-sync';

const TITLE = '🔔 Напоминание';
/** Timers cannot wait longer than 24 days, and they stop while a device sleeps. */
const MAX_WAIT_MS = 600_000;
/** So long before a reminder, the page looks whether another device has changed or deleted it. */
const LOOK_BEFORE_MS = 10_000;

/** The reminders that have to ring, by id. */
let armed = new Map<string, Reminder>();
let timer: ReturnType<typeof setTimeout> | undefined;
/** Set while the user is signing out. */
let isWithdrawn = false;

/** Keeps the timers and the phone in step with the reminders of the notes. Returns the function that stops this. */
export function watchReminders(): () => void {
  scheduleAllReminders();
  const stops = [
    useNotesStore.subscribe((state, before) => {
      const hasNews = state.reminders !== before.reminders || state.notes !== before.notes;
      if (hasNews && !isWithdrawn) scheduleAllReminders();
    }),
    // Timers stop while the device sleeps.
    onReturn(scheduleAllReminders),
  ];
  return () => {
    for (const stop of stops) stop();
    clearTimeout(timer);
  };
}

/** Sets all future reminders, and withdraws those that were changed or deleted. */
function scheduleAllReminders(): void {
  isWithdrawn = false;
  const { notes, reminders } = useNotesStore.getState();
  const coming = new Map<string, Reminder>();
  for (const reminder of reminders) {
    // A reminder whose time has just come still waits for its timer.
    const isExpected = isAhead(reminder) || armed.get(reminder.id)?.at === reminder.at;
    if (reminder.fired || !isExpected) continue;
    const note = notes.find(({ id }) => id === reminder.noteId);
    // After a restart of the app, only the service's id can identify the note.
    coming.set(reminder.id, { ...reminder, noteId: note?.serverId ?? reminder.noteId });
  }
  const before = armed;
  armed = coming;
  withdraw([...before.values()].filter(({ id }) => !coming.has(id)));
  for (const reminder of coming.values()) {
    if (!isSameData(reminder, before.get(reminder.id))) scheduleReminderNotification(reminder);
  }
  waitForNext();
}

/**
 * Withdraws all reminders, so that the next user of this device does not see them. Resolves with the function that sets
 * them again.
 */
export async function withdrawReminders(): Promise<() => void> {
  isWithdrawn = true;
  clearTimeout(timer);
  // The list includes reminders that an earlier start of the app has set.
  withdraw(useNotesStore.getState().reminders);
  armed = new Map();
  await phone;
  return scheduleAllReminders;
}

/** The requests to the phone, in their order. */
let phone: Promise<void> = Promise.resolve();

function tellPhone(task: () => Promise<void>): void {
  if (isNativeApp()) phone = phone.then(task).catch(ignoreRefusal);
}

function scheduleReminderNotification(reminder: Reminder): void {
  if (!isAhead(reminder)) return;
  const { id, noteId, label, at } = reminder;
  const extra = { reminderId: id, noteId, type: 'reminder' };
  tellPhone(() =>
    scheduleLocalNotification({ id: notificationId(id), title: TITLE, body: label, at: new Date(at), extra }),
  );
}

function withdraw(reminders: readonly Reminder[]): void {
  const ids = reminders.map(({ id }) => notificationId(id));
  if (ids.length > 0) tellPhone(() => cancelLocalNotifications(ids));
}

/** The number of a reminder's notification. It is always the same for the same reminder. */
export function notificationId(reminderId: string): number {
  let hash = 0;
  for (let index = 0; index < reminderId.length; index += 1) hash = (hash * 31 + reminderId.charCodeAt(index)) | 0;
  return Math.abs(hash) || 1;
}

function waitForNext(): void {
  clearTimeout(timer);
  if (armed.size === 0) return;
  const wait = Math.min(...[...armed.values()].map(({ at }) => Date.parse(at))) - Date.now();
  const waitToLook = wait - LOOK_BEFORE_MS;
  if (waitToLook <= 0) timer = setTimeout(ringDue, Math.max(wait, 0));
  else if (waitToLook > MAX_WAIT_MS) timer = setTimeout(waitForNext, MAX_WAIT_MS);
  else timer = setTimeout(lookBeforeRinging, waitToLook);
}

function lookBeforeRinging(): void {
  // A phone shows its reminders without the page.
  if (!isNativeApp()) void loadAllNotes();
  waitForNext();
}

function ringDue(): void {
  const due = [...armed.values()].filter((reminder) => !isAhead(reminder));
  for (const reminder of due) {
    if (!isNativeApp()) void showNotice(reminder).catch(ignoreRefusal);
    armed.delete(reminder.id);
    useNotesStore.getState().markReminderFired(reminder.id);
  }
  waitForNext();
}

async function showNotice({ id, noteId, label }: Reminder): Promise<void> {
  if (typeof Notification === 'undefined' || Notification.permission !== 'granted') return;
  const target = { noteId, reminderId: id };
  const options = { body: label, icon: '/assets/logo.png', tag: `note-reminder-${id}`, data: target };
  try {
    const notice = new Notification(TITLE, options);
    notice.onclick = () => {
      window.focus();
      requestOpenNotes(target);
      notice.close();
    };
  } catch {
    // Phone browsers let only the service worker show notifications. It also handles the tap.
    const worker = await navigator.serviceWorker.getRegistration();
    await worker?.showNotification(TITLE, { ...options, data: { ...target, type: 'reminder' } });
  }
}

const isAhead = ({ at }: Reminder): boolean => Date.parse(at) > Date.now();

function ignoreRefusal() {
  // Without permission there is no notification, but the note still shows the reminder.
}
