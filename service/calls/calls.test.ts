/*
 * Plays whole calls over real sockets: Anna calls, and Igor is online with two devices. All tests
 * share one service and one chat, and `ring` starts a new call for those that need both devices
 * ringing. A test that drops Anna's socket must put the new client into `anna`, because later
 * tests call from it.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { isRecord } from '../http/read.ts';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

let service: TestService;
let anna: TestClient;
let igor: TestClient;
let igorsPhone: TestClient;
let chatId: number;

beforeAll(async () => {
  service = await startTestService();
  [anna, igor] = await Promise.all([service.join('anna'), service.join('igor')]);
  igorsPhone = await service.connect(igor.userId);
  chatId = (await anna.call('POST /chats/private', { userId: igor.userId })).chat.id;
});
afterAll(() => service.close());

/**
 * Sends an event and waits for its acknowledgement. An unexpected error in a handler sends no
 * answer, so it shows up here as a timeout after 5 seconds.
 */
async function ask(client: TestClient, event: string, payload: object): Promise<Record<string, unknown>> {
  const answer: unknown = await client.socket.timeout(5000).emitWithAck(event, payload);
  return isRecord(answer) ? answer : {};
}

const ring = async (kind = 'audio') => {
  const started = await ask(anna, 'call:initiate', { chatId, clientCallId: 'c-1', kind, type: kind });
  const { callId } = started;
  // Waits until both devices ring for this very call. The id keeps an event of an earlier call
  // from counting.
  await Promise.all([igor, igorsPhone].map((one) => one.event('call:incoming', (call) => call.callId === callId)));
  return started;
};

it('rings on all devices, is answered once, and passes on the messages of both sides', async () => {
  const { callId, resumeToken } = await ring();
  // Without an id, `call:state` finds any call that is ringing for the user.
  expect((await ask(igorsPhone, 'call:state', {})).call).toMatchObject({
    callId,
    status: 'ringing',
    peer: { name: 'Anna' },
  });

  expect(await ask(igor, 'call:accept', { callId })).toMatchObject({ ok: true });
  expect(await anna.event('call:accepted')).toMatchObject({ callId, clientCallId: 'c-1' });
  await igorsPhone.event('call:answered-elsewhere');
  // Igor's first device is now the active one, so his phone is refused before the accept handler
  // runs.
  expect(await ask(igorsPhone, 'call:accept', { callId })).toMatchObject({ ok: false, statusCode: 409 });

  anna.socket.emit('call:offer', { callId, description: { type: 'offer', sdp: 'v=0' } });
  expect(await igor.event('call:offer')).toEqual({ callId, description: { type: 'offer', sdp: 'v=0' } });

  const annaAgain = await service.connect(anna.userId);
  anna.socket.disconnect();
  await igor.event('call:reconnecting');
  // The token is checked before anything changes, so the wrong one does no harm and the next
  // attempt still succeeds.
  expect(await ask(annaAgain, 'call:resume', { callId, resumeToken: 'guessed' })).toMatchObject({ statusCode: 403 });
  expect(await ask(annaAgain, 'call:resume', { callId, resumeToken })).toMatchObject({ ok: true });
  await igor.event('call:resumed');

  annaAgain.socket.emit('call:end', { callId, reason: 'ended' });
  expect(await igor.event('call:ended')).toMatchObject({ callId, reason: 'ended' });
  // Ending removes the call at once, so its id is unknown even to someone who took part.
  expect(await ask(igor, 'call:connected', { callId })).toMatchObject({ statusCode: 404 });
  anna = annaAgain;
});

it('tells a caller who was away that the call was answered', async () => {
  const { callId, resumeToken } = await ring();
  anna.socket.disconnect();
  anna = await service.connect(anna.userId);
  await ask(igor, 'call:accept', { callId });
  await ask(anna, 'call:resume', { callId, resumeToken });
  // The new socket gets this event from `call:resume`, which makes up for the answer that found no
  // active caller.
  await anna.event('call:accepted', (event) => event.callId === callId);
  anna.socket.emit('call:end', { callId, reason: 'ended' });
});

it('stops ringing on all devices when one device refuses or the caller gives up', async () => {
  const first = await ring();
  igor.socket.emit('call:reject', { callId: first.callId, reason: 'busy' });
  expect(await anna.event('call:rejected')).toMatchObject({ callId: first.callId, reason: 'busy' });
  // Only the caller learns the reason 'busy'. The phone, which did not refuse, is just told that
  // the call ended.
  await igorsPhone.event('call:ended', ({ callId }) => callId === first.callId);

  const second = await ring();
  anna.socket.emit('call:cancel', { callId: second.callId, reason: 'cancelled' });
  expect(await igor.event('call:ended', ({ callId }) => callId === second.callId)).toMatchObject({
    reason: 'cancelled',
  });
  expect((await ask(igor, 'call:state', {})).call).toBeNull();

  const third = await ring();
  anna.socket.emit('call:end', { callId: third.callId, reason: 'timeout' });
  // The caller sent 'timeout', but an unanswered call that ends for any reason except 'cancelled'
  // reaches the called user as 'missed'.
  expect(await igor.event('call:ended', ({ callId }) => callId === third.callId)).toMatchObject({ reason: 'missed' });
});

it('refuses unwanted callers, and lets nobody else join a call', async () => {
  const stranger = await service.join('oleg');
  const { callId } = await ring();
  // A stranger gets the same 404 as for a call that does not exist.
  expect(await ask(stranger, 'call:accept', { callId })).toMatchObject({ statusCode: 404 });
  expect(await ask(stranger, 'call:initiate', { chatId, kind: 'audio' })).toMatchObject({ statusCode: 404 });
  igor.socket.emit('call:reject', { callId });

  const start = (kind: string) => ask(anna, 'call:initiate', { chatId, kind });
  const owner = service.service.users.get(igor.userId);
  // Changes the stored user directly. Video and audio have separate settings, so the audio call
  // below must still go through.
  if (owner) owner.privacy.videoCallsVisibility = 'nobody';
  expect(await start('video')).toMatchObject({ statusCode: 403 });
  expect(await start('audio')).toMatchObject({ ok: true });
});
