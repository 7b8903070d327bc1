/** Rings each reminder once, at its time. A phone shows reminders by itself. In a browser the open page does. */

import { listStoredAccounts } from '../core/account/stored-accounts';
import { emitAppEvent } from '../core/events';
import { onReturn } from '../core/on-return';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { isSameData } from '../core/text/same-data';
import { isNativeApp } from '../platform/app-kind';
import { cancelLocalNotifications, scheduleLocalNotification } from '../platform/phone/local-notifications';
import { holdAlone } from '../platform/browser/page-locks';
import { pause } from '../platform/browser/pause';
import { checkPermission } from '../platform/browser/permissions';
import type { Reminder } from './saving/note-records';
import { requestOpenNotes } from './notes-target';
import { useNotesStore } from './saving/notes-store';
import { loadAllNotes } from './saving/notes-sync';

const TITLE = '🔔 Напоминание';
/** Timers cannot wait longer than 24 days, and they stop while a device sleeps. */
const MAX_WAIT_MS = 600_000;
/** So long a reminder waits for the latest notes. */
const LOOK_LIMIT_MS = 5000;

const { getState: read } = useNotesStore;

/** The reminders that have to ring, by id. */
let armed = new Map<string, Reminder>();
let timer: ReturnType<typeof setTimeout> | undefined;
/** Set while the user is signing out. */
let isWithdrawn = false;

/** Keeps the timers and the phone in step with the reminders of the notes. Returns the function that stops this. */
export function watchReminders(): () => void {
  scheduleAllReminders();
  void ringLate();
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

/** Tells what became due while no page was open, unless the device has done so by itself. */
async function ringLate(): Promise<void> {
  const late = read().reminders.filter((reminder) => !reminder.fired && !isAhead(reminder));
  if (late.length === 0 || (await ringsWhileClosed())) return;
  for (const reminder of late) armed.set(reminder.id, reminder);
  waitForNext();
}

/** Some browsers may notify, but get no pushes. */
async function ringsWhileClosed(): Promise<boolean> {
  if ((await checkPermission('notifications')) !== 'granted') return false;
  if (isNativeApp()) return true;
  try {
    const worker = await navigator.serviceWorker?.getRegistration();
    return Boolean(await worker?.pushManager?.getSubscription());
  } catch {
    return false; // Private windows allow no workers.
  }
}

/** Sets all future reminders, and withdraws those that were changed or deleted. */
function scheduleAllReminders(): void {
  isWithdrawn = false;
  const coming = new Map<string, Reminder>();
  for (const reminder of read().reminders) {
    // A reminder whose time has just come still waits for its timer.
    const isExpected = isAhead(reminder) || armed.get(reminder.id)?.at === reminder.at;
    if (!reminder.fired && isExpected) coming.set(reminder.id, withLastingNote(reminder));
  }
  const before = armed;
  armed = coming;
  withdraw([...before.values()].filter(({ id }) => !coming.has(id)));
  for (const reminder of coming.values()) {
    if (!isSameData(reminder, before.get(reminder.id))) scheduleReminderNotification(reminder);
  }
  waitForNext();
}

/** After a restart of the app, only the service's id can identify the note. */
function withLastingNote(reminder: Reminder): Reminder {
  const note = read().notes.find(({ id }) => id === reminder.noteId);
  return { ...reminder, noteId: note?.serverId ?? reminder.noteId };
}

/**
 * Withdraws all reminders, so that the next user of this device does not see them. Resolves with the function that sets
 * them again.
 */
export async function withdrawReminders(): Promise<() => void> {
  isWithdrawn = true;
  clearTimeout(timer);
  // The list includes reminders that an earlier start of the app has set.
  withdraw(read().reminders);
  armed = new Map();
  await phone;
  return scheduleAllReminders;
}

/**
 * Leaves the reminders to the phone when the user changes to another account. They then name their own one. Resolves
 * with the function that takes them back.
 */
export async function leaveRemindersToPhone(): Promise<() => void> {
  scheduleAllReminders();
  isWithdrawn = true;
  clearTimeout(timer);
  for (const reminder of armed.values()) scheduleReminderNotification(reminder, true);
  await phone;
  return () => {
    armed = new Map();
    scheduleAllReminders();
  };
}

/** The requests to the phone, in their order. */
let phone: Promise<void> = Promise.resolve();

function tellPhone(task: () => Promise<void>): void {
  if (isNativeApp()) phone = phone.then(task).catch(ignoreRefusal);
}

function scheduleReminderNotification(reminder: Reminder, namesAccount = listStoredAccounts().length > 1): void {
  if (!isAhead(reminder)) return;
  const { id, noteId, label, at } = reminder;
  const recipientUserId = getSignedInUserId();
  const extra = { reminderId: id, noteId, type: 'reminder', recipientUserId };
  const account = listStoredAccounts().find((stored) => stored.id === recipientUserId);
  const title = namesAccount && account ? `${TITLE} · ${account.name}` : TITLE;
  tellPhone(() => scheduleLocalNotification({ id: notificationId(id), title, body: label, at: new Date(at), extra }));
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
  if (wait > MAX_WAIT_MS) timer = setTimeout(waitForNext, MAX_WAIT_MS);
  else timer = setTimeout(() => void ringDue(), Math.max(wait, 0));
}

async function ringDue(): Promise<void> {
  const dueIds = [...armed.values()].filter((reminder) => !isAhead(reminder)).map(({ id }) => id);
  const noteIds = read()
    .reminders.filter(({ id }) => dueIds.includes(id))
    .map(({ noteId }) => noteId);
  for (const id of dueIds) armed.delete(id);
  waitForNext();
  // Another device may have changed or deleted a reminder, perhaps while this one slept.
  await Promise.race([loadAllNotes(), pause(LOOK_LIMIT_MS)]);
  if (isWithdrawn) return;
  for (const reminder of read().reminders) {
    if (!noteIds.includes(reminder.noteId) || isAhead(reminder)) continue;
    void ring(withLastingNote(reminder));
    read().markReminderFired(reminder.id);
  }
}

/** What the device may not show appears in the app, as soon as the user is there. */
async function ring(reminder: Reminder): Promise<void> {
  if (await showNotice(reminder).catch(() => false)) return;
  const { noteId, label, at } = reminder;
  // Every open page rings. Only the first one gets this lock, and keeps it.
  if (!(await holdAlone(`note-reminder-${noteId}-${at}`))) return;
  emitAppEvent('chat-reminder-missed', { noteId, label, at: Date.parse(at) });
}

/** Resolves with false if there is no notification. */
async function showNotice({ id, noteId, label }: Reminder): Promise<boolean> {
  if ((await checkPermission('notifications')) !== 'granted') return false;
  // A phone rings by itself.
  if (isNativeApp()) return true;
  const target = { noteId, reminderId: id };
  const options = { body: label, icon: '/assets/logo.png', tag: `note-reminder-${id}`, data: target };
  try {
    const notice = new Notification(TITLE, options);
    notice.onclick = () => {
      window.focus();
      requestOpenNotes(target);
      notice.close();
    };
    return true;
  } catch {
    // Phone browsers let only the service worker show notifications. It also handles the tap.
    const worker = await navigator.serviceWorker.getRegistration();
    await worker?.showNotification(TITLE, { ...options, data: { ...target, type: 'reminder' } });
    return Boolean(worker);
  }
}

const isAhead = ({ at }: Reminder): boolean => Date.parse(at) > Date.now();

function ignoreRefusal() {
  // Without permission there is no notification. If the app is open at that time, it shows the reminder itself.
}
