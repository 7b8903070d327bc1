/*
 * Runs the drafts store against a fake service, socket, lock manager and local storage, so that
 * typing here, news from the service and writing in other tabs can meet in a chosen order. Before
 * each test, user 1 opens the page and hears that chat 7 has an empty draft; from then on, a text
 * may be sent without reading first. Steps of 700 ms match the saver's pause, and longer ones
 * leave time for another attempt. Calling openAs again stands for a reload: memory is replaced,
 * while local storage stays.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { stubLocalStorage } from '../platform/testing/memory-local-storage';
import { ApiError } from '../core/api/api-errors';
import { setChatDraftOnLeave } from '../core/api/chat-actions-api';
import { getChat } from '../core/api/chats-api';
import { moment } from '../core/moment';
import type { Chat } from '../core/records/chat';
import { useAuthStore } from '../core/stores/auth-store';
import { useChatStore } from '../core/stores/chat-store';
import { hashOf } from '../core/text/hash';
import { sealLeftDrafts } from './draft-storage';
import {
  clearAllDrafts,
  doubtSavedDrafts,
  followOtherTabs,
  loadOwnDrafts,
  saveDraftNow,
  saveWaitingDrafts,
  sendDraft,
  useDraftsStore,
} from './drafts-store';

/**
 * Vitest lifts the mock factories above the imports, so what they use has to be hoisted with them.
 * An ordinary constant would not exist yet when a factory needs it.
 */
const saved = vi.hoisted(() => vi.fn<(chatId: string, text: string) => Promise<void>>());
vi.mock('../core/api/chat-actions-api', () => ({
  // Drops the third argument, the saver's check of the connection, so that the recorded calls are
  // plain pairs of chat and text.
  setChatDraftHttp: (chatId: string, text: string) => saved(chatId, text),
  setChatDraftOnLeave: vi.fn(),
}));
vi.mock('../core/api/chats-api', () => ({ getChat: vi.fn() }));
/**
 * The socket counts as connected until the fake clock reaches this time. A test can break the line
 * by moving the clock, or by setting the time to 0.
 */
const line = vi.hoisted(() => ({ diesAt: Infinity }));
vi.mock('../core/connection/socket', () => ({ isSocketConnected: () => Date.now() < line.diesAt }));
// Resolves even when the line is dead. The saver then goes straight on to reading the chat,
// without its limit of 2500 ms.
vi.mock('../core/connection/wait-for-socket', () => ({ waitForSocket: async () => {} }));
// The map lives as long as the module, so what was put there before a simulated reload can still
// be read after it. Drafts that were sealed by the former page depend on this.
vi.mock('../platform/browser/indexed-db', () => {
  const keys = new Map<string, unknown>();
  const store = {
    get: async (key: string) => keys.get(key),
    put: async (value: unknown, key: string) => void keys.set(key, value),
  };
  const db = { get: (_: string, key: string) => store.get(key), transaction: () => ({ store }) };
  return { openIndexedDb: async () => db };
});

const reading = vi.mocked(getChat);
const store = () => useDraftsStore.getState();
/**
 * The default moment is taken anew at each call, so a list normally counts as asked for just now.
 * Tests of slow lists pass an earlier moment.
 */
const fromList = (id: string, draft: string, askedAt = moment()) => store().hydrate([{ id, draft } as Chat], askedAt);

/** The locks that pages hold. */
const locks = new Map<string, Promise<unknown>>();
/**
 * Stands for navigator.locks.request. The work is the last argument, because options may come
 * before it. Under a free name it runs at once; under a taken one it waits for the promise of the
 * holder before it, which makes a queue for each name.
 */
const request = (name: string, ...rest: unknown[]) => {
  const work = rest.at(-1) as () => unknown;
  const turn = locks.has(name) ? locks.get(name)?.then(work) : Promise.resolve(work());
  locks.set(name, turn ?? Promise.resolve());
  return turn;
};

/** Opens the page as this person, or as nobody. The device keeps its stored data, and the former page has ended. */
function openAs(id: string | null): void {
  // A browser frees the locks of a page that ends. If they stayed here, the new page would wait
  // for a writer that is gone and would never go on with its drafts.
  locks.clear();
  useAuthStore.setState({ user: id === null ? null : ({ id } as never) });
  loadOwnDrafts();
}

/** Everything in local storage. */
const onDisk = () => JSON.stringify(Object.keys(localStorage).map((key) => [key, localStorage.getItem(key)]));

// The order matters. The clock has to be fake before any time is taken from it, and the storage
// and the chats have to be there before the page opens. The list comes last, because opening the
// page makes the saver forget which chats it has heard of.
beforeEach(() => {
  vi.useFakeTimers();
  saved.mockReset().mockResolvedValue();
  // A new event target for each test, so that storage events do not reach the listeners that
  // followOtherTabs added in an earlier one.
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('navigator', { locks: { request } });
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }));
  // The socket takes a longer silence for a break.
  line.diesAt = Date.now() + 45_000;
  stubLocalStorage();
  const chats = [
    { id: '7', kind: 'dm' },
    { id: '8', kind: 'secret' },
  ] as Chat[];
  useChatStore.setState({ chats });
  openAs('1');
  fromList('7', '');
  reading.mockReset().mockResolvedValue({ id: '7', draft: '' } as Chat);
  return () => vi.useRealTimers();
});

// The second change comes at 600 ms and starts the pause again, so the one request leaves at 1300
// ms with the later text. A text of blanks alone counts as empty: it removes the draft, and the
// service gets an empty string.
test('a draft is stored at once and sent to the service after a pause, once for several changes', async () => {
  store().setDraft('7', 'При');
  await vi.advanceTimersByTimeAsync(600);
  store().setDraft('7', 'Привет');
  await vi.advanceTimersByTimeAsync(700);
  expect(saved.mock.calls).toEqual([['7', 'Привет']]);
  store().setDraft('7', 'Привет');
  store().setDraft('7', ' \n');
  expect(store().drafts).toEqual({});
  await vi.advanceTimersByTimeAsync(700);
  expect(saved.mock.lastCall).toEqual(['7', '']);
});

test('leaving the page sends the draft at once', () => {
  store().setDraft('7', 'Ухожу');
  vi.stubGlobal('document', { hidden: true });
  saveWaitingDrafts();
  // On a hidden page even a new change skips the pause. No timer is advanced in this test, so both
  // calls must have been made synchronously.
  store().setDraft('7', '');
  expect(vi.mocked(setChatDraftOnLeave).mock.calls).toEqual([
    ['7', 'Ухожу'],
    ['7', ''],
  ]);
});

test('a hidden page does not answer at once what the service tells', async () => {
  store().setDraft('7', 'Я');
  vi.stubGlobal('document', { hidden: true });
  vi.mocked(setChatDraftOnLeave).mockClear();
  // The remote text joins the unsaved one, and the result has to go back to the service. Even on a
  // hidden page it takes the usual pause, so two remote texts in a row lead to a single save.
  store().applyRemoteDraft('7', 'Я скоро');
  expect(vi.mocked(setChatDraftOnLeave)).not.toHaveBeenCalled();
  store().applyRemoteDraft('7', 'Я скоро буду');
  await vi.advanceTimersByTimeAsync(700);
  expect(saved.mock.calls).toHaveLength(1);
});

test('a draft written offline survives a reload and replaces the older one on the service', async () => {
  saved.mockRejectedValue(new Error('offline'));
  store().setDraft('7', 'В поезде');
  await vi.advanceTimersByTimeAsync(700);
  openAs('1');
  saved.mockReset().mockResolvedValue();
  // An empty text is no news for an unsaved draft that this device alone has written, because it
  // has no `ownPart`. So `heard` keeps the draft, and it is sent after the pause.
  fromList('7', '');
  expect(store().drafts).toEqual({ 7: 'В поезде' });
  await vi.advanceTimersByTimeAsync(700);
  expect(saved.mock.calls).toEqual([['7', 'В поезде']]);
});

test('two tabs mark their unsent drafts in the same place, and both marks stay', async () => {
  saved.mockRejectedValue(new Error('offline'));
  localStorage.setItem('chat-draft-9@1', 'В метро');
  // A mark in the old form, with chat and account but no writer. Marking chat 7 must read the list
  // again and replace its own entry only. Without its mark, draft 9 would count as saved and give
  // way to the text in the list.
  localStorage.setItem('chat-unsaved-drafts', '9@1');
  store().setDraft('7', 'В поезде');
  await vi.advanceTimersByTimeAsync(700);
  openAs('1');
  fromList('9', 'старый');
  expect(store().drafts).toEqual({ 7: 'В поезде', 9: 'В метро' });
});

test('a text that was sent does not come back while the service cannot be told, even after a reload', async () => {
  store().setDraft('7', 'Отправлено');
  await vi.advanceTimersByTimeAsync(700);
  saved.mockRejectedValue(new Error('timeout'));
  store().clearDraft('7');
  // The service goes on telling the text that was sent. Its hash in `former` shows that it is old:
  // at first from memory, and after the reload from the mark in local storage, which has to carry
  // the hashes for this.
  for (const reload of [false, true, false]) {
    if (reload) openAs('1');
    await vi.advanceTimersByTimeAsync(700);
    fromList('7', 'Отправлено');
    expect(store().drafts).toEqual({});
  }
});

test('a page that was closed right after sending does not delete what another device has written since', async () => {
  store().setDraft('7', 'Скоро буду');
  await vi.advanceTimersByTimeAsync(700);
  store().clearDraft('7');
  openAs('1');
  // This text is not among the hashes in the mark, so it is news and joins the empty draft of this
  // page. The result still counts as unsaved, which is why the same words are sent back once.
  fromList('7', 'Длинный ответ');
  await vi.advanceTimersByTimeAsync(700);
  expect([store().drafts, saved.mock.lastCall]).toEqual([{ 7: 'Длинный ответ' }, ['7', 'Длинный ответ']]);
});

test('a draft from another device is used unless this device has a newer one', async () => {
  const start = moment();
  store().applyRemoteDraft('7', 'с телефона');
  expect(store().drafts).toEqual({ 7: 'с телефона' });
  store().setDraft('7', 'с телефона и дальше');
  // A list that was requested before the change can arrive before or after the draft is saved.
  fromList('7', 'с телефона', start);
  // Before this step the draft is unsaved, and the old list is harmless because its text is in
  // `former`. After it the draft is saved, and `heard` by itself would accept any different text.
  await vi.advanceTimersByTimeAsync(700);
  fromList('7', 'с телефона', start);
  expect(store().drafts).toEqual({ 7: 'с телефона и дальше' });
  fromList('7', 'дописано на телефоне');
  expect(store().drafts).toEqual({ 7: 'дописано на телефоне' });
  // The other device has sent its text before a slow list arrives.
  store().applyRemoteDraft('7', '');
  // The empty draft has cleared `former`, so the words alone would pass as news. It is the early
  // `start` that keeps the sent text from returning.
  fromList('7', 'дописано на телефоне', start);
  expect(store().drafts).toEqual({});
});

test('a text that another device saves at the same moment is kept, and so is one that was saved while offline', async () => {
  store().setDraft('7', 'отсюда');
  store().applyRemoteDraft('7', 'с телефона');
  const both = 'с телефона\nотсюда';
  await vi.advanceTimersByTimeAsync(700);
  expect([store().drafts, saved.mock.calls]).toEqual([{ 7: both }, [['7', both]]]);
  // The phone has joined the texts too.
  store().applyRemoteDraft('7', 'отсюда\nс телефона');

  saved.mockRejectedValue(new Error('offline'));
  store().setDraft('7', 'в поезде');
  await vi.advanceTimersByTimeAsync(700);
  // The service had this joined text before, so it does not disturb what was written offline. The
  // next list holds words that it never had, and those are put in front of the unsaved text.
  fromList('7', both);
  expect(store().drafts).toEqual({ 7: 'в поезде' });
  fromList('7', 'новое с телефона');
  expect(store().drafts).toEqual({ 7: 'новое с телефона\nв поезде' });
});

// Each cause makes the saver lose track of the chat: a break and a failed request take it out of
// `known`, and a new page has not heard of it yet. From then on the draft on the service is read
// before anything is sent.
test.each([
  ['the connection has broken', () => doubtSavedDrafts()],
  ['its first save has failed', () => void saved.mockRejectedValueOnce(new Error('offline'))],
  ['the chat list of a new page is slow', () => openAs('1')],
])('a text that had to wait because %s joins what another device has written', async (_reason, delay) => {
  delay();
  reading.mockResolvedValue({ id: '7', draft: 'Буду в восемь' } as Chat);
  store().setDraft('7', 'Я скоро');
  await vi.advanceTimersByTimeAsync(6000);
  const both = 'Буду в восемь\nЯ скоро';
  expect([store().drafts, saved.mock.lastCall]).toEqual([{ 7: both }, ['7', both]]);
  saved.mockClear();
  store().setDraft('7', 'Еду');
  await vi.advanceTimersByTimeAsync(6000);
  // One reading in all. Its answer makes the chat known again, so the next text replaces the draft
  // directly and is not joined with the older words.
  expect([saved.mock.calls, reading.mock.calls.length]).toEqual([[['7', 'Еду']], 1]);
});

test.each([
  ['the phone', (text: string) => store().applyRemoteDraft('7', text)],
  ['this device', (text: string) => store().setDraft('7', text)],
])('a letter that was taken out on %s and put back on the phone is not lost', async (_place, write) => {
  // When the draft becomes empty and the service agrees, `agreed` clears `former`. Otherwise the
  // letter would be recognised as an old text when the phone puts it back, and the new words would
  // overwrite it.
  for (const text of ['Длинное письмо', '']) {
    write(text);
    await vi.advanceTimersByTimeAsync(700);
  }
  doubtSavedDrafts();
  reading.mockResolvedValue({ id: '7', draft: 'Длинное письмо' } as Chat);
  store().setDraft('7', 'Привет');
  await vi.advanceTimersByTimeAsync(700);
  expect(saved.mock.lastCall).toEqual(['7', 'Длинное письмо\nПривет']);
});

test('a text whose device fell asleep before saving it joins what another device has written', async () => {
  reading.mockResolvedValue({ id: '7', draft: 'Буду в восемь' } as Chat);
  store().setDraft('7', 'Я скоро');
  // Moves the clock past `diesAt` without running the timers, as when a device sleeps. When the
  // pause ends afterwards, the socket counts as dead, so the saver reads first.
  vi.setSystemTime(Date.now() + 60_000);
  await vi.advanceTimersByTimeAsync(6000);
  expect(saved.mock.calls).toEqual([['7', 'Буду в восемь\nЯ скоро']]);
});

test('a page that is closed after a break does not replace what another device has written', async () => {
  store().setDraft('7', 'Я скоро');
  doubtSavedDrafts();
  reading.mockRejectedValue(new Error('closed'));
  // The chat is no longer known, so this takes the ordinary way, which reads before it sends.
  // Nothing leaves on the spot, and the mark lets the next page join both texts.
  saveWaitingDrafts();
  openAs('1');
  fromList('7', 'Буду в восемь');
  expect([saved.mock.calls, store().drafts]).toEqual([[], { 7: 'Буду в восемь\nЯ скоро' }]);
});

test('a page that has no socket replaces nothing when it closes, although its requests work', async () => {
  line.diesAt = 0;
  vi.mocked(setChatDraftOnLeave).mockClear();
  reading.mockResolvedValue({ id: '7', draft: 'Буду в восемь' } as Chat);
  store().setDraft('7', 'Я скоро');
  saveWaitingDrafts();
  await vi.advanceTimersByTimeAsync(0);
  expect(setChatDraftOnLeave).not.toHaveBeenCalled();
  expect(saved.mock.calls).toEqual([['7', 'Буду в восемь\nЯ скоро']]);
});

/** Lets this page hear that another one has stored a draft. */
async function hearOfStored(text: string): Promise<void> {
  // Browsers send the storage event to other pages only, so it is dispatched by hand. The value
  // has to be stored first: the listener drops an event whose value is no longer the one in
  // storage.
  localStorage.setItem('chat-draft-7@1', text);
  window.dispatchEvent(Object.assign(new Event('storage'), { key: 'chat-draft-7@1', newValue: text }));
  await vi.advanceTimersByTimeAsync(0);
}

/** Another tab of this browser, which cannot save its draft. `former` is what the service may have instead. */
function openOtherTab() {
  // The lock is held until `end` is called. A second tab under the same name gets it only after
  // the first one has closed, a moment after this line; `write` waits long enough for `end` to be
  // set before `close`.
  let end = () => {};
  void request('other-tab', () => new Promise<void>((resolve) => (end = resolve)));
  return {
    write: (text: string, ...former: string[]) => {
      // The mark is stored before the text, so that a page which hears of the text already finds
      // who writes it. The hashes follow the writer's name, in the order that readDraftMarks
      // expects.
      localStorage.setItem('chat-unsaved-drafts', ['7@1@other-tab', ...former.map(hashOf)].join('@'));
      return hearOfStored(text);
    },
    close: () => {
      end();
      return vi.advanceTimersByTimeAsync(0);
    },
  };
}

test('a tab only shows what another one writes, and goes on when that one closes before it could save', async () => {
  followOtherTabs();
  let tab = openOtherTab();
  store().setDraft('7', 'Я');
  await tab.write('Я скоро');
  expect(store().drafts).toEqual({ 7: 'Я скоро' });
  await tab.write('Я скоро буду');
  store().applyRemoteDraft('7', 'Я скоро');
  await vi.advanceTimersByTimeAsync(6000);
  expect([store().drafts, saved.mock.calls]).toEqual([{ 7: 'Я скоро буду' }, []]);
  // Frees the lock for which this tab has been waiting. From here on the draft is its own, so the
  // text from the service is joined and no longer ignored.
  await tab.close();
  fromList('7', 'В восемь');
  expect(store().drafts).toEqual({ 7: 'В восемь\nЯ скоро буду' });
  // Another tab has not heard yet that the user writes here.
  store().setDraft('7', 'В восемь\nЯ скоро буду у вас');
  await hearOfStored('В восемь\nЯ скоро буду');
  expect(store().drafts).toEqual({ 7: 'В восемь\nЯ скоро буду у вас' });

  // A tab closes before the answer to its last save.
  await vi.advanceTimersByTimeAsync(700);
  tab = openOtherTab();
  await tab.write('Уже еду');
  await tab.close();
  // The service tells the same words as the draft, so `heard` takes them as saved. Without this,
  // the empty text on the next line would be no news for an unsaved draft, and a sent text would
  // stay in the field.
  store().applyRemoteDraft('7', 'Уже еду');
  store().applyRemoteDraft('7', '');
  expect(store().drafts).toEqual({});
});

test('on an insecure page, a tab goes on with a draft that has not changed for some seconds', async () => {
  vi.stubGlobal('navigator', {});
  followOtherTabs();
  const tab = openOtherTab();
  // Without locks, a tab waits 5000 ms for the writer. Each text comes 4000 ms after the one
  // before, so the wait is never over in between. The last one gets 4000 and 8000 ms, enough for
  // the wait and the pause before saving.
  for (const text of ['Я', 'Я скоро', 'Я скоро буду']) {
    await tab.write(text);
    await vi.advanceTimersByTimeAsync(4000);
  }
  expect(saved).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(8000);
  expect(saved.mock.calls).toEqual([['7', 'Я скоро буду']]);
});

test('what the user corrects in another tab stays corrected, although no tab can save it', async () => {
  followOtherTabs();
  doubtSavedDrafts();
  reading.mockRejectedValue(new Error('offline'));
  store().setDraft('7', 'Преду');
  await vi.advanceTimersByTimeAsync(700);
  const tab = openOtherTab();
  for (const text of ['Приеду', 'Приду']) {
    // `stored` adds the hash of the other tab's text to those in its mark. That is why "Приду"
    // from the service is later recognised as old and replaced by the correction, and not joined
    // with it.
    await tab.write(text, 'Преду');
    expect(store().drafts).toEqual({ 7: text });
  }
  // The user returns to this tab. The other one had saved its text before the connection broke.
  store().setDraft('7', 'Приеду');
  reading.mockResolvedValue({ id: '7', draft: 'Приду' } as Chat);
  await vi.advanceTimersByTimeAsync(16_000);
  expect([store().drafts, saved.mock.lastCall]).toEqual([{ 7: 'Приеду' }, ['7', 'Приеду']]);
});

test('another device goes on writing a text that has just been joined, and sends it', () => {
  store().setDraft('7', 'Я скоро');
  // `ownPart` stays "Я скоро" throughout. Each new remote text is joined with this part and not
  // with the previous result, so "Буду" does not remain beside "Буду в восемь". The empty text
  // removes the other device's share and leaves the own part.
  for (const [theirs, all] of [
    ['Буду', 'Буду\nЯ скоро'],
    ['Буду в восемь', 'Буду в восемь\nЯ скоро'],
    ['', 'Я скоро'],
  ] as const) {
    store().applyRemoteDraft('7', theirs);
    expect(store().drafts).toEqual({ 7: all });
  }
});

test.each([
  ['there was no answer', new Error('timeout')],
  ['the service had too much to do', new ApiError('', 429)],
])('a draft that could not be saved because %s is sent again', async (_reason, failure) => {
  saved.mockRejectedValueOnce(failure);
  store().setDraft('7', 'Привет');
  await vi.advanceTimersByTimeAsync(6000);
  // The failure takes the chat out of `known`, so the second attempt reads first. The answer is
  // the empty draft from the setup, which is no news, and the same text goes out again.
  expect(saved.mock.calls).toEqual([
    ['7', 'Привет'],
    ['7', 'Привет'],
  ]);
});

test('what another device has written and sent does not come back from a device that has just sent something else', async () => {
  store().setDraft('7', 'отсюда');
  store().clearDraft('7');
  // Joined with an empty draft, the remote text is the whole result, so `ownPart` becomes an empty
  // string. That differs from a missing one: the empty text that follows counts as news, and
  // nothing of this device is left to keep.
  store().applyRemoteDraft('7', 'с телефона');
  expect(store().drafts).toEqual({ 7: 'с телефона' });
  store().applyRemoteDraft('7', '');
  await vi.advanceTimersByTimeAsync(700);
  expect([store().drafts, saved.mock.calls]).toEqual([{}, [['7', '']]]);
});

test('right behind a sent text, the service hears that the draft is empty', async () => {
  store().setDraft('7', 'Приеду утром');
  await vi.advanceTimersByTimeAsync(700);
  store().clearDraft('7');
  // Ends the pause that clearDraft has started. The step of 0 ms only lets pending promises run,
  // so the request cannot come from the timer.
  saveDraftNow('7');
  await vi.advanceTimersByTimeAsync(0);
  expect(saved.mock.lastCall).toEqual(['7', '']);
});

test('a slow save does not arrive after that of a later text', async () => {
  vi.stubGlobal('window', new EventTarget());
  let answer = () => {};
  saved.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  store().setDraft('7', 'Отправлено');
  await vi.advanceTimersByTimeAsync(700);
  store().clearDraft('7');
  // The pause for the empty draft is over, but its request waits for the answer to the first one.
  // If both were under way, the older text could arrive last and bring the sent message back as a
  // draft.
  await vi.advanceTimersByTimeAsync(700);
  expect(saved.mock.calls).toEqual([['7', 'Отправлено']]);
  answer();
  await vi.advanceTimersByTimeAsync(0);
  expect(saved.mock.lastCall).toEqual(['7', '']);
});

test('deleting the drafts on this device leaves them on the service, for every account', async () => {
  saved.mockRejectedValue(new Error('offline'));
  store().setDraft('7', 'не сохранено');
  openAs('2');
  saved.mockReset().mockResolvedValue();
  store().setDraft('7', 'длинный ответ');
  store().setDraft('8', 'код 4711');
  await vi.advanceTimersByTimeAsync(700);
  saved.mockClear();
  clearAllDrafts();
  // The saved draft of chat 7 stays on the screen, and that of the secret chat is gone. Nothing
  // may remain in storage, not even the marks: for a marked draft without a text, the next page
  // would tell the service to delete its copy.
  expect([store().drafts, onDisk()]).toEqual([{ 7: 'длинный ответ' }, '[]']);
  for (const id of ['2', '1']) {
    openAs(id);
    fromList('7', 'длинный ответ');
    await vi.advanceTimersByTimeAsync(6000);
    expect(store().drafts).toEqual({ 7: 'длинный ответ' });
  }
  expect(saved).not.toHaveBeenCalled();
});

test('drafts of secret chats stay on this device, and nobody can read them there', async () => {
  store().setDraft('8', 'код 47');
  store().setDraft('8', 'код 4711');
  fromList('8', '');
  await vi.advanceTimersByTimeAsync(700);
  expect(saved).not.toHaveBeenCalled();
  // Sealing runs in the background, so the test has to wait for the result. The second change
  // replaces the first while that is still being sealed, and only the later text may be stored.
  await vi.waitFor(() => expect(onDisk()).toContain('sealed:'));
  expect(onDisk()).not.toContain('код');
  openAs('1');
  await vi.waitFor(() => expect(store().drafts).toEqual({ 8: 'код 4711' }));
  // Emptying the draft deletes the sealed value at once and also drops any sealing under way,
  // which could otherwise store the text again.
  store().clearDraft('8');
  openAs('1');
  expect([onDisk(), store().drafts]).toEqual(['[]', {}]);
});

test('after a sign-out no draft is readable, and those that the service lacks wait for their user', async () => {
  store().setDraft('7', 'на сервисе');
  await vi.advanceTimersByTimeAsync(700);
  saved.mockRejectedValue(new Error('offline'));
  useChatStore.setState({ chats: [...useChatStore.getState().chats, { id: '9', kind: 'dm' } as Chat] });
  store().setDraft('9', 'только здесь');
  store().setDraft('7:50', 'комментарий');
  await vi.advanceTimersByTimeAsync(700);
  openAs(null);
  await sealLeftDrafts();
  expect(onDisk()).not.toMatch(/сервисе|здесь|комментарий/);

  saved.mockReset().mockResolvedValue();
  openAs('2');
  openAs('1');
  // The chat list may arrive before the drafts can be read. Draft 7 was sent from another device.
  fromList('9', 'старый');
  // Both drafts may still be sealed here. Draft 9 is unsaved and cannot be joined before it is
  // opened, so `heard` leaves it alone. Draft 7 was saved, and as a sealed draft it never counts
  // as the same, so the empty text deletes it.
  fromList('7', '');
  await vi.waitFor(() => expect(store().drafts).toEqual({ 9: 'только здесь', '7:50': 'комментарий' }));
  await vi.advanceTimersByTimeAsync(700);
  expect(saved.mock.calls).toEqual([['9', 'только здесь']]);
});

test('a draft that waited sealed for its user does not come back when it is sent without a line', async () => {
  store().setDraft('7', 'на сервисе');
  await vi.advanceTimersByTimeAsync(700);
  openAs(null);
  await sealLeftDrafts();
  openAs('1');
  await vi.waitFor(() => expect(store().drafts).toEqual({ 7: 'на сервисе' }));
  fromList('7', 'на сервисе');

  doubtSavedDrafts();
  // The service still has the text that was just sent. Its hash must be known although the draft
  // came out of a seal, or the reading would join the old text to the empty draft.
  reading.mockResolvedValue({ id: '7', draft: 'на сервисе' } as Chat);
  store().clearDraft('7');
  await vi.advanceTimersByTimeAsync(700);
  expect([store().drafts, saved.mock.lastCall]).toEqual([{}, ['7', '']]);
});

test('a draft that a full device cannot seal is deleted there, but not on the service', async () => {
  stubLocalStorage(500);
  store().setDraft('7', 'Начало');
  await vi.advanceTimersByTimeAsync(700);
  saved.mockRejectedValue(new Error('offline'));
  // These 288 characters fit into the small storage in readable form, but not when they are
  // sealed. The draft is then lost here, and its mark has to go too, or the missing text would
  // empty the draft on the service.
  store().setDraft('7', 'Начало длинного ответа. '.repeat(12));
  await vi.advanceTimersByTimeAsync(700);
  openAs(null);
  expect(onDisk()).toContain('ответа');
  await sealLeftDrafts();
  expect(onDisk()).not.toContain('ответа');

  saved.mockReset().mockResolvedValue();
  openAs('1');
  fromList('7', 'Начало');
  await vi.advanceTimersByTimeAsync(6000);
  expect([store().drafts, saved.mock.calls]).toEqual([{ 7: 'Начало' }, []]);
});

test('a readable draft of a secret chat from an older version survives a sign-out before the first chat list', async () => {
  localStorage.setItem('chat-draft-8@1', 'код 4711');
  openAs(null);
  // Goes by the owner in the key alone. It seals drafts of every kind of chat, so it does not need
  // the chat list to know that this one is secret.
  await sealLeftDrafts();
  expect(onDisk()).not.toContain('код');
  openAs('1');
  await vi.waitFor(() => expect(store().drafts).toEqual({ 8: 'код 4711' }));
});

test('each account has its own drafts, and the first user gets those of older versions', () => {
  // A key without an account. The first user who opens the page gets the draft, and it is stored
  // again under that user's key, so the second user does not see it.
  localStorage.setItem('chat-draft-9', 'прежний');
  openAs('1');
  store().setDraft('7', 'мой');
  openAs('2');
  expect(store().drafts).toEqual({});
  openAs('1');
  expect(store().drafts).toEqual({ 7: 'мой', 9: 'прежний' });
});

/** Sends the text with a file. The returned function is called when a queue has stored the message. */
function send(chatId: string, text: string): () => Promise<void> {
  let queue = () => {};
  store().setDraft(chatId, text);
  // The promise stands for the queue that stores the message. Its resolver is set at once, so the
  // caller decides when the message is safe, or leaves it open for good.
  const isOver = sendDraft(chatId, new Promise<void>((resolve) => (queue = resolve)));
  return () => {
    queue();
    return isOver;
  };
}

test('the text of a message that no queue has stored is a draft again when the page has closed', async () => {
  const queue = send('7', 'Уже в очереди');
  send('7', 'Вид с мыса');
  send('8', 'Код 4711');
  store().setDraft('7', 'и ещё');
  await queue();
  expect(store().drafts).toEqual({ 7: 'и ещё' });
  await vi.waitFor(() => expect(onDisk()).toContain('sealed:'));
  expect(onDisk()).not.toContain('Код');
  openAs('2');
  expect(store().drafts).toEqual({});
  openAs('1');
  // The first message was stored, so its text is gone. The second was not: `keptText` puts it
  // before what stood in the field, with a line break between them.
  await vi.waitFor(() => expect(store().drafts).toEqual({ 7: 'Вид с мыса\nи ещё', 8: 'Код 4711' }));
});

test('such a text does not return to the field before, although the service has it', async () => {
  store().setDraft('7', 'Вид с мыса');
  await vi.advanceTimersByTimeAsync(700);
  const queue = send('7', 'Вид с мыса');
  for (const ms of [0, 700]) {
    await vi.advanceTimersByTimeAsync(ms);
    // While the message is leaving, `keptText` still contains its words. The service's copy is
    // therefore the same draft and no news, and the field stays empty.
    fromList('7', 'Вид с мыса');
    store().applyRemoteDraft('7', 'Вид с мыса');
    expect(store().drafts).toEqual({});
  }
  await queue();
  await vi.advanceTimersByTimeAsync(700);
  expect([saved.mock.lastCall, onDisk()]).toEqual([['7', ''], '[]']);
});

test('such a text is not lost when the service answers late that the draft before it is deleted', async () => {
  vi.stubGlobal('window', new EventTarget());
  let answer = () => {};
  store().setDraft('7', 'Привет');
  store().clearDraft('7');
  saved.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  await vi.advanceTimersByTimeAsync(700);
  send('7', 'Вид с мыса');
  // This answer confirms the empty draft, not the text that has begun to leave since. If it
  // removed the mark, the empty list after the reload would delete that text.
  answer();
  await vi.advanceTimersByTimeAsync(0);
  openAs('1');
  fromList('7', '');
  expect(store().drafts).toEqual({ 7: 'Вид с мыса' });
});
