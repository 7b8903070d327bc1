/** Reminders ring once, at their time: the phone shows them by itself, in a browser the open page does. */

import { onReturn } from '../core/on-return';
import { watchSignedInUser } from '../core/stores/signed-in-user';
import { isSameData } from '../core/text/same-data';
import { isNativeApp } from '../platform/app-kind';
import { cancelLocalNotifications, scheduleLocalNotification } from '../platform/local-notifications';
import type { Reminder } from './note-records';
import { requestOpenNotes } from './notes-target';
import { useNotesStore } from './notes-store';

const TITLE = '🔔 Напоминание';
/** Timers reach no further than 24 days, and stand still while a device sleeps. */
const MAX_WAIT_MS = 600_000;

/** What is to ring, by id. */
let armed = new Map<string, Reminder>();
let timer: ReturnType<typeof setTimeout> | undefined;
/** Their owner is leaving; should they stay after all, the next look at the page sets everything again. */
let isWithdrawn = false;

/** Keeps to the reminders of the notes; returns the function that stops it. */
export function watchReminders(): () => void {
  const isSameUser = watchSignedInUser();
  scheduleAllReminders();
  const stops = [
    useNotesStore.subscribe((state, before) => {
      const hasNews = state.reminders !== before.reminders || state.notes !== before.notes;
      if (hasNews && !isWithdrawn) scheduleAllReminders();
    }),
    // Timers stood still while the device slept.
    onReturn(scheduleAllReminders),
  ];
  return () => {
    for (const stop of stops) stop();
    clearTimeout(timer);
    if (!isSameUser()) void withdrawReminders();
  };
}

/** Sets what is to come, and withdraws what has been changed or deleted. */
function scheduleAllReminders(): void {
  isWithdrawn = false;
  const { notes, reminders } = useNotesStore.getState();
  const coming = new Map<string, Reminder>();
  for (const reminder of reminders) {
    // One whose moment has just come still waits for the timer.
    const isExpected = isAhead(reminder) || armed.get(reminder.id)?.at === reminder.at;
    if (reminder.fired || !isExpected) continue;
    const note = notes.find(({ id }) => id === reminder.noteId);
    // After a restart of the app only the service's id leads to the note.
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

/** Nobody else shall read on this device what its last user wanted to be reminded of. */
export async function withdrawReminders(): Promise<void> {
  isWithdrawn = true;
  clearTimeout(timer);
  // All of them: an earlier run of the app may have set some.
  withdraw(useNotesStore.getState().reminders);
  armed = new Map();
  await phone;
}

/** What the phone was asked for, in this order. */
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

/** One reminder always has the same number. */
export function notificationId(reminderId: string): number {
  let hash = 0;
  for (let index = 0; index < reminderId.length; index += 1) hash = (hash * 31 + reminderId.charCodeAt(index)) | 0;
  return Math.abs(hash) || 1;
}

function waitForNext(): void {
  clearTimeout(timer);
  if (armed.size === 0) return;
  const next = Math.min(...[...armed.values()].map(({ at }) => Date.parse(at)));
  timer = setTimeout(ringDue, Math.min(Math.max(next - Date.now(), 0), MAX_WAIT_MS));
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
    // Browsers of phones leave that to the worker, which also takes the tap.
    const worker = await navigator.serviceWorker.getRegistration();
    await worker?.showNotification(TITLE, { ...options, data: { ...target, type: 'reminder' } });
  }
}

const isAhead = ({ at }: Reminder): boolean => Date.parse(at) > Date.now();

function ignoreRefusal() {
  // Without permission there are no notifications; the reminder stays with its note.
}
