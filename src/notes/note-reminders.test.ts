/*
 * Runs the reminder code and the notes store on a fake clock, and looks at what reaches the
 * browser's Notification, the mocked phone functions or the app event. Before each test the store
 * is emptied and a watcher started, so changes to the store set the timers. A mocked loadAllNotes
 * that writes into the store plays the service's answer. Tests of a page's start store overdue
 * reminders and then start a second watcher, because a running one ignores them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { onAppEvent } from '../core/events';
import { useAuthStore } from '../core/stores/auth-store';
import { isNativeApp } from '../platform/app-kind';
import { cancelLocalNotifications, scheduleLocalNotification } from '../platform/phone/local-notifications';
import { notificationId, watchReminders, withdrawReminders } from './note-reminders';
import { useNotesStore } from './saving/notes-store';
import { loadAllNotes } from './saving/notes-sync';

vi.mock('../platform/app-kind');
vi.mock('../platform/phone/local-notifications');
vi.mock('@capacitor/local-notifications', () => ({
  LocalNotifications: { checkPermissions: async () => ({ display: 'denied' }) },
}));
// By default this returns undefined, so the race in ringDue ends at once and the store stays as it
// is.
vi.mock('./saving/notes-sync', () => ({ loadAllNotes: vi.fn() }));
vi.mock('../core/on-return', () => ({ onReturn: () => () => {} }));

const HOUR_MS = 3_600_000;
const shown: string[] = [];
const inHours = (hours: number) => new Date(Date.now() + hours * HOUR_MS).toISOString();
const { addNote, addReminder, deleteReminder } = useNotesStore.getState();

beforeEach(() => {
  vi.useFakeTimers();
  shown.length = 0;
  class Shown {
    static readonly permission = 'granted';
    constructor(_title: string, { tag }: { tag: string }) {
      shown.push(tag);
    }
  }
  vi.stubGlobal('Notification', Shown);
  vi.mocked(isNativeApp).mockReturnValue(false);
  useAuthStore.setState({ user: { id: '1' } as never });
  useNotesStore.setState({ notes: [], reminders: [] });
  // The reminder module keeps its state between tests. This start on an empty store disarms what
  // the last test left and ends a withdrawal. As isNativeApp is false by now, no cancellation
  // reaches the phone mock.
  const stop = watchReminders();
  return () => {
    stop();
    vi.useRealTimers();
  };
});

test('a reminder rings once, even after a wait that is too long for one timer', async () => {
  const note = addNote({ title: 'Поезд', body: '' });
  const { id } = addReminder(note.id, 'Поезд', inHours(24 * 40));
  // 40 days are too long for a single timer, so waitForNext looks again every 10 minutes. One
  // millisecond before the time nothing may ring.
  await vi.advanceTimersByTimeAsync(24 * 40 * HOUR_MS - 1);
  // Other changes do not set the timer again.
  addNote({ title: 'а', body: '' });
  expect(shown).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  // By now the reminder is neither ahead nor armed, so setting the timers again cannot ring it
  // twice.
  addNote({ title: 'б', body: '' });
  await vi.advanceTimersByTimeAsync(HOUR_MS);
  expect(shown).toEqual([`note-reminder-${id}`]);
  expect(useNotesStore.getState().reminders).toMatchObject([{ id, fired: true }]);
});

test('a changed reminder rings with its new text, and a deleted one does not ring', async () => {
  const [one, other] = [addNote({ title: 'а', body: '' }), addNote({ title: 'б', body: '' })];
  addReminder(one.id, 'а', inHours(1));
  const later = addReminder(one.id, 'а', inHours(3));
  addReminder(other.id, 'б', inHours(2));
  deleteReminder(other.id);
  // 2.5 hours pass the first time (1 h) and the deleted one (2 h). The next hour passes the time
  // that replaced the first (3 h).
  await vi.advanceTimersByTimeAsync(2.5 * HOUR_MS);
  expect(shown).toEqual([]);
  await vi.advanceTimersByTimeAsync(HOUR_MS);
  expect(shown).toEqual([`note-reminder-${later.id}`]);
});

test('what another device has changed or deleted counts, even if this one slept through the time', async () => {
  const [one, other, third] = ['а', 'б', 'в'].map((title) => addNote({ title, body: '' }).id);
  for (const noteId of [one, other, third]) addReminder(String(noteId), 'старое', inHours(1));
  const [, changed, moved] = useNotesStore.getState().reminders;
  // The new ids match none that were armed, so ringDue has to find these reminders by noteId. The
  // one left out here counts as deleted.
  const reminders = [
    // The service counts a reminder as fired as soon as its time has come.
    { ...changed, id: '17', label: 'новое', fired: true },
    { ...moved, id: '18', at: inHours(9) },
  ];
  vi.mocked(loadAllNotes).mockImplementationOnce(async () => useNotesStore.setState({ reminders } as never));
  // The clock jumps without running timers, as in sleep. The waiting timer fires 10 minutes later
  // and finds the time past, and then the notes are loaded. At 5 + 1 hours only '17' is due; 3
  // hours later '18' reaches its time, 9.
  vi.setSystemTime(Date.now() + 5 * HOUR_MS);
  await vi.advanceTimersByTimeAsync(HOUR_MS);
  expect(shown).toEqual(['note-reminder-17']);
  await vi.advanceTimersByTimeAsync(3 * HOUR_MS);
  expect(shown).toEqual(['note-reminder-17', 'note-reminder-18']);
});

test('a reminder that the device may not show, and slept through, tells its own time', async () => {
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('Notification', undefined);
  const told: number[] = [];
  onAppEvent('chat-reminder-missed', (missed) => void told.push(missed.at));
  const { at } = addReminder(addNote({ title: 'а', body: '' }).id, 'а', inHours(1));
  vi.setSystemTime(Date.now() + 5 * HOUR_MS);
  await vi.advanceTimersByTimeAsync(HOUR_MS);
  expect(told).toEqual([Date.parse(at)]);
});

test("the phone replaces a reminder when it gets the service's id, and forgets it when the user leaves", async () => {
  vi.mocked(isNativeApp).mockReturnValue(true);
  const note = addNote({ title: 'а', body: '' });
  const { id, at } = addReminder(note.id, 'а', inHours(1));
  const reminder = { id: '17', noteId: note.id, label: 'а', at, fired: false };
  useNotesStore.setState(({ notes }) => ({
    notes: notes.map((one) => ({ ...one, serverId: '5', reminder })),
    reminders: [reminder],
  }));
  // This waits for the queue of phone requests, so both schedulings and both cancellations are
  // done before the calls are compared.
  await withdrawReminders();
  // Nothing here clears the recorded calls. The exact lists hold because the tests above run as a
  // browser, where tellPhone does nothing.
  expect(vi.mocked(scheduleLocalNotification).mock.calls.map(([{ id: number, extra }]) => [number, extra])).toEqual([
    [notificationId(id), { reminderId: id, noteId: note.id, type: 'reminder', recipientUserId: '1' }],
    [notificationId('17'), { reminderId: '17', noteId: '5', type: 'reminder', recipientUserId: '1' }],
  ]);
  expect(vi.mocked(cancelLocalNotifications).mock.calls).toEqual([[[notificationId(id)]], [[notificationId('17')]]]);
  expect(shown).toEqual([]);
});

test('a phone that may not notify tells at its start only what no other device has moved', async () => {
  vi.stubGlobal('window', new EventTarget());
  vi.mocked(isNativeApp).mockReturnValue(true);
  const told: string[] = [];
  onAppEvent('chat-reminder-missed', ({ label }) => void told.push(label));
  const at = inHours(-1);
  const [kept, moved] = ['а', 'б'].map((id) => ({ id, noteId: id, label: id, at, fired: false }));
  useNotesStore.setState({ reminders: [kept, moved] } as never);
  const reminders = [kept, { ...moved, at: inHours(9) }];
  vi.mocked(loadAllNotes).mockImplementationOnce(async () => useNotesStore.setState({ reminders } as never));
  const stop = watchReminders();
  // With fake timers, waitFor moves the clock itself between its tries, which lets the timer for
  // the overdue reminders fire.
  await vi.waitFor(() => expect(told).toContain('а'));
  stop();
  expect(told).toEqual(['а']);
  expect(useNotesStore.getState().reminders).toMatchObject([{ fired: true }, { fired: false }]);
});

// ringsWhileClosed asks only whether a subscription exists, so an empty object is enough to keep
// the page silent.
test.each([
  ['without pushes', null, ['note-reminder-а']],
  ['with pushes', {}, []],
])('a browser %s tells at its start what it has not told while closed', async (_, subscription, expected) => {
  const registration = { pushManager: { getSubscription: async () => subscription } };
  vi.stubGlobal('navigator', { serviceWorker: { getRegistration: async () => registration } });
  useNotesStore.setState({ reminders: [{ id: 'а', noteId: 'а', label: 'а', at: inHours(-1), fired: false }] });
  const stop = watchReminders();
  await vi.advanceTimersByTimeAsync(HOUR_MS);
  stop();
  expect(shown).toEqual(expected);
});
