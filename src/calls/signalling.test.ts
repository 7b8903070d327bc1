/*
 * Runs the call code against a fake socket whose replies the tests give by hand, so that replies,
 * hang-ups and lost connections can come in a chosen order. What the code emits lands in
 * `socket.sent` with its answer callback. Tests answer through that callback, pass in service
 * events with `hear`, and then check the session in the store, the sent payloads and the missed
 * calls. The socket, the `missed` list and the stores are shared, so the hooks reset the socket
 * and the list before a test and finish the current call after it.
 */
import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { awaitOwner } from '../core/connection/connection-owner';
import { useAuthStore } from '../core/stores/auth-store';
import type { User } from '../core/records/user';
import { registerPauser } from '../message/audio/playback-registry';
import { acceptCall, endCall, placeCall } from './call-actions';
import { toggleMicrophone } from './call-devices';
import { onSocketConnect } from './call-resume';
import { CALL_SERVER_EVENTS } from './call-server-events';
import { CallNegotiation } from './call-negotiation';
import { callStatusText } from './call-status-text';
import { useCallStore } from './call-store';
import { currentCall, finishCall } from './current-call';
import { lookBehindCalls } from './incoming-calls';

/**
 * Hoisted because `vi.mock` runs before the imports, and the modules loaded there may already ask
 * for this object.
 */
const socket = vi.hoisted(() => ({
  connected: true,
  isWanted: true,
  sent: [] as { event: string; payload: Record<string, unknown>; answer?: (reply: unknown) => void }[],
  emit(event: string, payload: Record<string, unknown>, answer?: (reply: unknown) => void) {
    this.sent.push({ event, payload, answer });
  },
  opened: 0,
  reportConnection: () => {},
  reportLoss: () => {},
  // Keeps only the newest handler of each of the two events. Since `off` does nothing, a handler
  // can still be called after its removal.
  on(event: string, handler: () => void) {
    if (event === 'connect') this.reportConnection = handler;
    if (event === 'disconnect') this.reportLoss = handler;
  },
  off: () => {},
}));
vi.mock('../core/connection/socket', () => ({
  getSocket: () => socket,
  isSocketConnected: () => socket.connected,
  // Only counts the attempts. A test makes the connection itself: it sets `connected` and then
  // calls `reportConnection`.
  connectSocket: () => void (socket.opened += 1),
  getSocketDeviceId: () => 'device',
}));

/**
 * Has no tracks by default, and that is what the stubbed `getUserMedia` returns. A test that needs
 * tracks brings its own.
 */
class FakeStream extends EventEmitter {
  constructor(private readonly tracks: MediaStreamTrack[] = []) {
    super();
  }
  getTracks = () => this.tracks;
  getAudioTracks = () => this.tracks.filter(({ kind }) => kind === 'audio');
  getVideoTracks = () => this.tracks.filter(({ kind }) => kind === 'video');
}

const peer = { id: '9', name: 'Анна', initials: 'А', color: { bg: '', fg: '' } };
/**
 * Undefined when there is no session, which tells a removed session from one that is over but
 * still shown.
 */
const phase = () => useCallStore.getState().session?.phase;
const words = () => {
  const { session } = useCallStore.getState();
  return session && callStatusText(session);
};
const sentOf = (event: string) => socket.sent.filter((one) => one.event === event).map(({ payload }) => payload);
const missed: unknown[] = [];
/**
 * An event without a handler is skipped silently, so a misspelt name shows only in a later
 * expectation.
 */
const hear = (event: string, payload: object) => CALL_SERVER_EVENTS[event]?.(payload);

/** The latest request that has no answer yet. */
async function request(event: string) {
  // Answered entries stay in `sent`, so this resolves at once with an earlier request if the
  // repeat has not gone out yet. Tests that expect a repeat therefore wait for the count first.
  await vi.waitUntil(() => socket.sent.some((one) => one.event === event && one.answer));
  return socket.sent.findLast((one) => one.event === event);
}

beforeEach(() => {
  // The fake clock also moves along with real time, so short waits pass by themselves, and tests
  // skip the long ones by advancing it.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  // A new target for each test, so the listener below is never registered twice on the same one.
  vi.stubGlobal('window', new EventTarget());
  window.addEventListener('chat-call-missed', (event) => missed.push((event as CustomEvent).detail.callId));
  missed.length = 0;
  vi.stubGlobal('MediaStream', FakeStream);
  vi.stubGlobal('RTCPeerConnection', class {});
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia: async () => new FakeStream() } });
  useAuthStore.setState({ user: { id: '5' } as User });
  // The same id as the signed-in user above and as `calleeId` in `ringing`.
  awaitOwner()('5');
  Object.assign(socket, { connected: true, isWanted: true, opened: 0 });
  socket.sent.length = 0;
});
afterEach(() => {
  // Comes before the real timers return, so that a timer set by finishing lands on the fake clock
  // and cannot fire during the next test.
  finishCall('ended');
  vi.useRealTimers();
});

it('cancels a call that the service has started after the user hung up', async () => {
  const hungUp = placeCall({ chatId: '1', kind: 'audio', peer });
  const first = await request('call:initiate');
  endCall();
  expect(words()).toBe('Вызов отменён');
  // No call id is known before the reply, so there is nothing to cancel yet. The reply with
  // "late-1" brings the id, and the cancel follows.
  expect(sentOf('call:cancel')).toEqual([]);
  first?.answer?.({ ok: true, callId: 'late-1' });
  await hungUp;
  expect(sentOf('call:cancel')).toEqual([{ callId: 'late-1', reason: 'cancelled' }]);

  // The `catch` is attached at once, because the promise rejects while the clock is being
  // advanced, before anything awaits it.
  const unanswered = placeCall({ chatId: '1', kind: 'audio', peer }).catch((error: Error) => error.message);
  await vi.waitUntil(() => sentOf('call:initiate').length === 2);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await unanswered).toBe('Сервер звонков не ответил вовремя.');
  // The caller has already been told of the timeout, but this reply shows that the service did
  // start a call, so that call must be cancelled as well.
  socket.sent.findLast(({ event }) => event === 'call:initiate')?.answer?.({ ok: true, callId: 'late-2' });
  expect(sentOf('call:cancel').at(-1)).toEqual({ callId: 'late-2', reason: 'cancelled' });
});

it('does not call after the user has hung up, and cancels the former call before it calls again', async () => {
  socket.connected = false;
  const neverSent = placeCall({ chatId: '1', kind: 'audio', peer });
  await vi.waitUntil(() => socket.opened);
  endCall();
  socket.connected = true;
  socket.reportConnection();
  await neverSent;
  // The hang-up came while the call still waited for a connection, so the new connection must
  // carry neither an initiate nor a cancel.
  expect(socket.sent).toEqual([]);

  const hungUp = placeCall({ chatId: '1', kind: 'audio', peer });
  const first = await request('call:initiate');
  endCall();
  const again = placeCall({ chatId: '1', kind: 'audio', peer });
  // Gives the second call time to go out too early. It has to wait for the reply to the first, as
  // only then can the first be cancelled.
  await vi.advanceTimersByTimeAsync(500);
  expect(sentOf('call:initiate')).toHaveLength(1);
  first?.answer?.({ ok: true, callId: 'first' });
  await vi.waitUntil(() => sentOf('call:initiate').length === 2);
  expect(socket.sent.map(({ event }) => event)).toEqual(['call:initiate', 'call:cancel', 'call:initiate']);
  socket.sent.at(-1)?.answer?.({ ok: true, callId: 'second' });
  await Promise.all([hungUp, again]);
  expect(useCallStore.getState().session?.id).toBe('second');
});

it('reports the other person as busy when both call at once, even before the call has an id', async () => {
  const started = placeCall({ chatId: '1', kind: 'audio', peer });
  const initiate = await request('call:initiate');
  // Arrives before the reply to the initiate, so the session has no call id to compare with "c".
  // The `clientCallId` from the request links the two.
  hear('call:rejected', { callId: 'c', clientCallId: initiate?.payload.clientCallId, reason: 'busy' });
  hear('call:incoming', { callId: 'theirs' });
  expect(sentOf('call:reject')).toEqual([{ callId: 'theirs', reason: 'busy' }]);
  // The early rejection shows only once the reply has come; until then the call still counts as
  // outgoing.
  expect(phase()).toBe('outgoing');
  initiate?.answer?.({ ok: true, callId: 'c' });
  await started;
  expect(words()).toBe('Собеседник занят');
  expect(missed).toEqual(['theirs']);
});

it('rings anew for a person who calls again, and is busy for everybody else', () => {
  hear('call:incoming', { callId: 'lost', peer: { id: 9 } });
  hear('call:incoming', { callId: 'again', peer: { id: 9 } });
  hear('call:incoming', { callId: 'other', peer: { id: 8 } });
  expect(useCallStore.getState().session).toMatchObject({ id: 'again', phase: 'incoming' });
  expect(sentOf('call:reject').map(({ callId }) => callId)).toEqual(['lost', 'other']);
  // "lost" is refused but not missed, because the same person is ringing again as "again". "other"
  // comes from person 8 while "again" rings, so it is both refused and missed.
  expect(missed).toEqual(['other']);
});

it('gives a call whose other side is gone up for the same person’s new one, but for nobody else', async () => {
  const isHeard = vi.spyOn(CallNegotiation.prototype, 'isHeard', 'get').mockReturnValue(true);
  hear('call:incoming', { callId: 'first', peer: { id: 9 } });
  void acceptCall();
  (await request('call:accept'))?.answer?.({ ok: true });
  // While `isHeard` is true, even the same person gets a refusal. Once it is false, person 8 is
  // still refused, but person 9 replaces "first", which ends as "connection-failed".
  hear('call:incoming', { callId: 'from another device', peer: { id: 9 } });
  isHeard.mockReturnValue(false);
  hear('call:incoming', { callId: 'other', peer: { id: 8 } });
  hear('call:incoming', { callId: 'again', peer: { id: 9 } });
  expect(useCallStore.getState().session).toMatchObject({ id: 'again', phase: 'incoming' });
  expect(sentOf('call:reject').map(({ callId }) => callId)).toEqual(['from another device', 'other']);
  expect(sentOf('call:end')).toEqual([{ callId: 'first', reason: 'connection-failed' }]);
});

it.each(['lasts', 'breaks at once', 'never comes'])(
  'answers with the next connection, or else leaves the call to other devices: it %s',
  async (connection) => {
    hear('call:incoming', { callId: 'c', peer: { id: 9 } });
    socket.connected = false;
    const answering = acceptCall();
    await vi.waitUntil(() => socket.opened);
    // Nine seconds are still within the time that answering waits for a connection, so the phase
    // stays "connecting".
    await vi.advanceTimersByTimeAsync(9000);
    expect(phase()).toBe('connecting');
    if (connection !== 'never comes') {
      socket.connected = true;
      socket.reportConnection();
    }
    if (connection === 'lasts') {
      (await request('call:accept'))?.answer?.({ ok: true });
    } else {
      // Nothing is awaited after the report in the "breaks at once" case, so code that resumes
      // through a promise finds the connection gone again. The ten seconds then let the waiting
      // run out.
      socket.connected = false;
      await vi.advanceTimersByTimeAsync(10_000);
    }
    await answering;
    // Without a lasting connection not even a reject goes out, since that would stop the ringing
    // on other devices.
    expect(socket.sent.map(({ event }) => event)).toEqual(connection === 'lasts' ? ['call:accept'] : []);
  },
);

it('answers again when the connection breaks before the reply, and takes the call over', async () => {
  hear('call:incoming', { callId: 'c', peer: { id: 9 } });
  const answering = acceptCall();
  await request('call:accept');
  socket.connected = false;
  socket.reportLoss();
  await vi.waitUntil(() => socket.opened);
  socket.connected = true;
  socket.reportConnection();
  // The first accept is still in the list, so only the count shows that a second one was sent
  // after the reconnection.
  await vi.waitUntil(() => sentOf('call:accept').length === 2);
  (await request('call:accept'))?.answer?.({ ok: true, resumeToken: 'key' });
  await answering;
  expect(sentOf('call:resume')).toEqual([{ callId: 'c', resumeToken: 'key' }]);
  expect(sentOf('call:reject')).toEqual([]);
});

/**
 * Unlike `sentOf`, this keeps the whole entries, so that a test can answer a certain question by
 * its index.
 */
const questions = () => socket.sent.filter(({ event }) => event === 'call:state');
const ringing = (callId: string, id: number) => ({
  ok: true,
  call: { callId, status: 'ringing', calleeId: 5, peer: { id } },
});

it('rings for the next person who called while no page was open, or tells of a missed call', async () => {
  onTestFinished(lookBehindCalls());
  let asked = 0;
  // Each reply needs a question of its own: it waits until more have been asked than answered,
  // then answers the newest.
  const answerState = async (reply: object) => {
    await vi.waitUntil(() => questions().length > asked);
    asked += 1;
    questions().at(-1)?.answer?.(reply);
  };
  void onSocketConnect();
  await answerState(ringing('a', 9));
  await vi.waitUntil(() => phase() === 'incoming');
  finishCall('missed');
  await answerState(ringing('a', 9)); // The service gives the caller's device a little more time.
  await answerState(ringing('b', 8));
  await vi.waitUntil(() => useCallStore.getState().session?.id === 'b');
  // With "b" active nobody else can ring, so "c" and "d" are refused and count as missed. "a" was
  // missed earlier and is listed once, although the service named it twice.
  useCallStore.getState().patchSession({ phase: 'active' });
  await answerState(ringing('c', 7));
  await answerState(ringing('d', 6));
  await vi.waitUntil(() => missed.length === 3);
  expect(missed).toEqual(['a', 'c', 'd']);
  expect(sentOf('call:reject').map(({ callId }) => callId)).toEqual(['c', 'd']);
});

it.each([true, false])('finds who has called while a talking device was away; the call goes on: %s', async (goesOn) => {
  const started = placeCall({ chatId: '1', kind: 'audio', peer });
  (await request('call:initiate'))?.answer?.({ ok: true, callId: 'first', resumeToken: 'key' });
  await started;
  void onSocketConnect();
  (await request('call:resume'))?.answer?.(goesOn ? { ok: true } : { ok: false, statusCode: 404 });
  (await request('call:state'))?.answer?.(ringing('again', 9));
  // The two outcomes show differently: if the first call goes on, the new one is missed; if it is
  // gone, the new one rings.
  await vi.waitUntil(() => (goesOn ? missed.length : phase() === 'incoming'));
  expect(useCallStore.getState().session?.id).toBe(goesOn ? 'first' : 'again');
  expect(sentOf('call:reject')).toEqual(goesOn ? [{ callId: 'again', reason: 'busy' }] : []);
});

it.each([
  ['cancelled', ['c']],
  ['missed', ['c']],
  ['ended', []], // Declined on another device.
])('reports a ringing call that ends as "%s" as missed: %j', (reason, expected) => {
  hear('call:incoming', { callId: 'c', peer: { id: 9, name: 'Анна' } });
  hear('call:ended', { callId: 'c', reason });
  expect(missed).toEqual(expected);
});

it('continues a call over a new socket, until the service no longer knows the call', async () => {
  const started = placeCall({ chatId: '1', kind: 'audio', peer });
  (await request('call:initiate'))?.answer?.({ ok: true, callId: 'c', resumeToken: 'key' });
  await started;

  void onSocketConnect();
  const first = await request('call:resume');
  expect(first?.payload).toEqual({ callId: 'c', resumeToken: 'key' });
  // A 503 is taken as temporary: the phase turns to "reconnecting" and the resume is sent again.
  // The 404 further down is final and ends in "error" with the service's message.
  first?.answer?.({ ok: false, statusCode: 503, message: 'Занято' });
  await vi.waitUntil(() => phase() === 'reconnecting');
  await vi.waitUntil(() => sentOf('call:resume').length === 2);
  (await request('call:resume'))?.answer?.({ ok: true });
  await vi.waitUntil(() => phase() === 'outgoing');

  void onSocketConnect();
  await vi.waitUntil(() => sentOf('call:resume').length === 3);
  (await request('call:resume'))?.answer?.({ ok: false, statusCode: 404, message: 'Звонок уже завершён' });
  await vi.waitUntil(() => phase() === 'error');
  expect(useCallStore.getState().session?.error).toBe('Звонок уже завершён');
});

it('takes a call over to the next connection to end it there', async () => {
  const started = placeCall({ chatId: '1', kind: 'audio', peer });
  (await request('call:initiate'))?.answer?.({ ok: true, callId: 'c', resumeToken: 'key' });
  await started;
  socket.connected = false;
  endCall();
  // Both go out although the socket is disconnected. The resume must be first, so that the next
  // connection holds the call when the cancel reaches the service.
  expect(socket.sent.slice(-2)).toMatchObject([
    { event: 'call:resume', payload: { callId: 'c', resumeToken: 'key' } },
    { event: 'call:cancel', payload: { callId: 'c', reason: 'cancelled' } },
  ]);
});

it('tells the service that the other side has gone, when only the connection shows it', async () => {
  const open = vi.spyOn(CallNegotiation.prototype, 'open').mockReturnValue();
  const started = placeCall({ chatId: '1', kind: 'audio', peer });
  const iceServers = [{ urls: 'stun:one' }];
  (await request('call:initiate'))?.answer?.({ ok: true, callId: 'c', iceServers });
  await started;
  hear('call:accepted', { callId: 'c' });
  await vi.waitUntil(() => open.mock.lastCall);
  // The third argument of `open` holds the callbacks. Calling this one by hand plays a hang-up
  // that only the connection noticed, without any event from the service.
  open.mock.lastCall?.[2].onHangUp();
  expect(sentOf('call:end')).toEqual([{ callId: 'c', reason: 'ended' }]);
  expect(words()).toBe('Звонок завершён');
});

it('stops ringing when the service has no ringing call, and opens no socket to end a call', async () => {
  hear('call:incoming', { callId: 'c', peer: { id: 9, name: 'Анна' } });
  // A repeated event for the same call, here even without a peer, must leave the ringing session
  // as it is.
  hear('call:incoming', { callId: 'c' });
  expect(words()).toBe('Входящий звонок');
  void onSocketConnect();
  (await request('call:state'))?.answer?.({ ok: true, call: null });
  await vi.waitUntil(() => phase() === 'ended');
  expect(words()).toBe('Звонок завершён');
  // The caller may have given up while this device had no connection.
  expect(missed).toEqual(['c']);

  hear('call:incoming', { callId: 'd' });
  Object.assign(socket, { connected: false, isWanted: false });
  endCall();
  expect(sentOf('call:reject').at(-1)).toEqual({ callId: 'd', reason: 'ended' });
  // With the socket neither connected nor wanted, the reject is still emitted, but declining alone
  // must not open a connection.
  expect(socket.opened).toBe(0);
});

it('finds a ringing call although an answer was lost, and does not ring again after the user has declined', async () => {
  onTestFinished(lookBehindCalls());
  void onSocketConnect();
  await vi.waitUntil(() => questions().length === 1);
  void onSocketConnect(); // The connection broke, and took the answer with it.
  await vi.waitUntil(() => questions().length === 2);
  await vi.advanceTimersByTimeAsync(12_000); // This connection lives, but the service has not answered.
  await vi.waitUntil(() => questions().length === 3);
  questions()[2]?.answer?.(ringing('c', 9));
  await vi.waitUntil(() => phase() === 'incoming');

  void onSocketConnect();
  await vi.waitUntil(() => questions().length === 4);
  // Declines "c" while the fourth question is still open. Its reply then names "c" as ringing,
  // which must not bring the call back.
  endCall();
  // Lets the finished session disappear from the store, so that the phase below is undefined
  // unless "c" rings again.
  await vi.advanceTimersByTimeAsync(1800);
  questions()[3]?.answer?.(ringing('c', 9));
  await vi.advanceTimersByTimeAsync(100);
  expect(phase()).toBeUndefined();
});

it('can still mute and stop a microphone that was chosen while the camera opened', async () => {
  const trackOf = (kind: string, label: string) => ({ kind, label, enabled: true, stop: vi.fn() });
  const started = placeCall({ chatId: '1', kind: 'video', peer });
  (await request('call:initiate'))?.answer?.({ ok: true, callId: 'c' });
  await started;
  const tracks = [trackOf('audio', 'headset'), trackOf('video', 'camera'), trackOf('video', 'other camera')];
  // All three replacements start together and overlap, so that the microphone could get lost
  // behind the cameras.
  await Promise.all(tracks.map((track) => currentCall()?.replaceTrack(track as never)));
  toggleMicrophone();
  expect(tracks[0]).toMatchObject({ enabled: false });
  endCall();
  // Includes the first camera, which the other one replaced: no track may keep its device in use.
  for (const { stop } of tracks) expect(stop).toHaveBeenCalled();
});

it('pauses films when the user answers', async () => {
  const pause = vi.fn();
  registerPauser('film', pause);
  hear('call:incoming', { callId: 'c', peer: { id: 9, name: 'Анна' } });
  expect(pause).not.toHaveBeenCalled();
  void acceptCall();
  // Checked without awaiting, so the pause has to happen in the synchronous part of `acceptCall`.
  expect(pause).toHaveBeenCalled();
});

it.each([
  ['NotAllowedError', 'permissions'],
  ['NotFoundError', 'connection-failed'],
])('answers only once, and tells the caller when answering has failed with %s', async (name, reason) => {
  hear('call:incoming', { callId: 'c', peer: { id: 9, name: 'Анна' } });
  navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', name));
  // Both calls start before either has failed, yet only one reject may be sent.
  await Promise.all([acceptCall(), acceptCall()]);
  expect(sentOf('call:reject')).toEqual([{ callId: 'c', reason }]);
  expect(phase()).toBe('error');
  await vi.advanceTimersByTimeAsync(1800);
  expect(useCallStore.getState().session).toBeNull();
});
