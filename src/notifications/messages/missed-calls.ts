/** Tells the user about missed calls. The app may stand open while nobody sits in front of it. */

import { isUserLooking } from '../../auth/lock/user-looking';
import { useCallStore } from '../../calls/call-store';
import { type AppEvents, onAppEvent } from '../../core/events';
import { chatListTimeLabel } from '../../core/text/times';
import { asRecord, isRecord } from '../../core/text/values';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import { showInAppToast, toastRoom } from '../../ui/layers/in-app-toast';
import { useNotifHistory } from '../notif-history';

interface MissedCall {
  chatId: string;
  name: string;
  /** In milliseconds. */
  at: number;
}

/** The calls by their ids, for all tabs. They outlive a reload. */
const STORAGE_KEY = 'chat-missed-calls';
const TITLE = 'Пропущенный звонок';
/** Show that somebody sits in front of the page. */
const SIGNS = ['pointermove', 'pointerdown', 'keydown', 'wheel'] as const;

/** Keeps missed calls until the user is there to read of them. Returns the function that stops this. */
export function watchMissedCalls(): () => void {
  const wait = () => {
    for (const sign of SIGNS) window.addEventListener(sign, tell, true);
  };
  const stopWaiting = () => {
    for (const sign of SIGNS) window.removeEventListener(sign, tell, true);
  };
  const tell = () => {
    // The screen of a call would cover the toasts, and one toast too many would replace the first.
    if (!isUserLooking() || useCallStore.getState().session || toastRoom() <= 0) return;
    takeMissedCalls(toastRoom()).forEach(showMissedCall);
    if (Object.keys(readMissedCalls()).length === 0) stopWaiting();
  };
  const stopListening = onAppEvent('chat-call-missed', (call) => {
    keepMissedCall(call);
    useNotifHistory.getState().push({ chatName: call.name, body: TITLE, chatId: call.chatId });
    wait();
  });
  wait();
  return () => {
    stopListening();
    stopWaiting();
  };
}

const readMissedCalls = () =>
  Object.fromEntries(
    Object.entries(asRecord(readLocalJson(STORAGE_KEY))).filter(([, call]) => isRecord(call)),
  ) as Record<string, MissedCall>;

function keepMissedCall({ callId, chatId, name }: AppEvents['chat-call-missed']): void {
  const call: MissedCall = { chatId, name, at: Date.now() };
  storeLocalValue(STORAGE_KEY, JSON.stringify({ ...readMissedCalls(), [callId]: call }));
}

/** Takes the calls of this many people. Several calls of one person share a toast, which tells of the last one. */
function takeMissedCalls(people: number): MissedCall[] {
  const calls = Object.entries(readMissedCalls());
  const latest = new Map(calls.map(([, call]) => [call.chatId, call] as const));
  const told = new Map([...latest].slice(0, people));
  const left = calls.filter(([, { chatId }]) => !told.has(chatId));
  if (calls.length > 0) storeLocalValue(STORAGE_KEY, left.length > 0 ? JSON.stringify(Object.fromEntries(left)) : null);
  return [...told.values()];
}

const showMissedCall = ({ chatId, name, at }: MissedCall): void =>
  showInAppToast({ id: `missed-call-${chatId}`, title: TITLE, body: `${name}, ${chatListTimeLabel(at)}`, chatId });
