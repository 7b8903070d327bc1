/**
 * Tells the user about missed calls and reminders, and of alerts that were closed. The app may stand open while nobody
 * sits in front of it.
 */

import { isUserLooking } from '../../auth/lock/user-looking';
import { isAppCovered } from '../../calls/panes-in-sight';
import { emitAppEvent, onAppEvent } from '../../core/events';
import { chatListTimeLabel } from '../../core/text/times';
import { asRecord, isRecord } from '../../core/text/values';
import { requestOpenNotes } from '../../notes/notes-target';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import { type InAppToast, showInAppToast, toastRoom } from '../../ui/layers/in-app-toast';
import { useAlertSlot } from '../emergency/alert-slot';
import { useNotifHistory } from '../notif-history';

interface MissedRing {
  /** Only calls have a chat. */
  chatId?: string;
  /** Only reminders have a note. */
  noteId?: string;
  /** Only alerts have one. */
  alertId?: string;
  /** Who has called for help. */
  userId?: string;
  /** Who has called, or the text of the reminder or alert. */
  name: string;
  /** In milliseconds. */
  at: number;
}

/** The calls by their ids and the reminders by their notes, for all tabs. They outlive a reload. */
const STORAGE_KEY = 'chat-missed-calls';
const CALL = 'Пропущенный звонок';
const REMINDER = 'Напоминание';
const ALERT = 'Аварийная тревога';
/** Show that somebody sits in front of the page. */
const SIGNS = ['pointermove', 'pointercancel', 'click', 'keydown', 'wheel'] as const;

/** Keeps what has rung until the user is there to read of it. Returns the function that stops this. */
export function watchMissedRings(): () => void {
  const wait = () => {
    for (const sign of SIGNS) window.addEventListener(sign, tell, true);
  };
  const stopWaiting = () => {
    for (const sign of SIGNS) window.removeEventListener(sign, tell, true);
  };
  const tell = (sign: Event) => {
    // A toast that comes during a press would take it.
    if ('buttons' in sign && sign.buttons) return;
    // The screen of a call or alert would cover the toasts, and one toast too many would replace the first.
    const isCovered = isAppCovered() || useAlertSlot.getState().alert;
    if (!isUserLooking() || isCovered || toastRoom() <= 0) return;
    for (const ring of takeMissedRings(toastRoom())) showInAppToast(toastOf(ring));
    if (Object.keys(readMissedRings()).length === 0) stopWaiting();
  };
  const stops = [
    onAppEvent('chat-call-missed', ({ callId, chatId, name }) => {
      keepMissedRing(callId, { chatId, name });
      useNotifHistory.getState().push({ chatName: name, body: CALL, chatId });
      wait();
    }),
    onAppEvent('chat-reminder-missed', ({ noteId, label, at }) => {
      keepMissedRing(`note-${noteId}`, { noteId, name: label, at });
      wait();
    }),
    onAppEvent('chat-alert-closed', ({ alertId, userId, text, at }) => {
      keepMissedRing(alertId, { alertId, userId, name: text, at });
      useNotifHistory.getState().push({ chatName: ALERT, body: text, chatId: '' });
      wait();
    }),
  ];
  wait();
  return () => {
    for (const stop of stops) stop();
    stopWaiting();
  };
}

const readMissedRings = () =>
  Object.fromEntries(
    Object.entries(asRecord(readLocalJson(STORAGE_KEY))).filter(([, ring]) => isRecord(ring)),
  ) as Record<string, MissedRing>;

function keepMissedRing(id: string, ring: Omit<MissedRing, 'at'> & { at?: number }): void {
  storeLocalValue(STORAGE_KEY, JSON.stringify({ ...readMissedRings(), [id]: { at: Date.now(), ...ring } }));
}

/** Takes what this many toasts can tell. Several calls of one person share a toast, which tells of the last one. */
function takeMissedRings(toasts: number): MissedRing[] {
  const rings = Object.entries(readMissedRings());
  const latest = new Map(rings.map(([, ring]) => [toastOf(ring).id, ring] as const));
  const told = new Map([...latest].slice(0, toasts));
  const left = rings.filter(([, ring]) => !told.has(toastOf(ring).id));
  if (rings.length > 0) storeLocalValue(STORAGE_KEY, left.length > 0 ? JSON.stringify(Object.fromEntries(left)) : null);
  return [...told.values()];
}

function toastOf({ chatId, noteId, alertId, userId, name, at }: MissedRing): InAppToast & { id: string } {
  const time = chatListTimeLabel(at);
  const body = `${name}, ${time}`;
  if (noteId) {
    return { id: `missed-reminder-${noteId}`, title: REMINDER, body, onPress: () => requestOpenNotes({ noteId }) };
  }
  if (alertId) {
    const onPress = userId ? () => emitAppEvent('chat-open-user', { userId }) : undefined;
    // The words can be too long for the toast, so the time stands before them.
    return { id: `missed-alert-${alertId}`, title: ALERT, body: `${time}, ${name}`, onPress };
  }
  return { id: `missed-call-${chatId}`, title: CALL, body, chatId };
}
