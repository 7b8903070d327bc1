/** Places, answers, declines and ends calls. */

import { isSocketConnected } from '../core/connection/socket';
import { makeDeviceId } from '../core/text/ids';
import { toTrimmedString } from '../core/text/values';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { connectPeers } from './call-connection';
import { emitCallEvent } from './call-events';
import { describeCallError, isCaptureRefusal, openCallMedia, requireCallSupport, stopMediaTracks } from './call-media';
import { type CallPayload, readCallId, readIceServers, readRingEnd, RING_MS } from './call-payload';
import { beginPlatformCall, dismissPlatformIncomingCall, ensureCallPermissions } from './call-platform';
import { type CallKind, type CallPeer, type CallSession, liveSession, useCallStore } from './call-store';
import {
  createCall,
  currentCall,
  finishCall,
  holdLine,
  placingId,
  type RunningCall,
  scheduleRingTimeout,
  silencePlayers,
  tellEnd,
  tellService,
} from './current-call';

export interface CallRequest {
  chatId: string;
  kind: CallKind;
  peer: CallPeer;
}

/**
 * The request of the latest call. If the user has hung up meanwhile, the service can only cancel that call once it has
 * answered. Until then, the other person would be busy for the next call.
 */
let placing: Promise<unknown> = Promise.resolve();

/**
 * Calls somebody. Resolves when the call rings, or when the user has already hung up. Fails with a message for the
 * user.
 */
export async function placeCall({ chatId, kind, peer }: CallRequest): Promise<void> {
  requireCallSupport();
  const freeLine = liveSession() ? null : await holdLine();
  // A call may have come meanwhile.
  if (!freeLine || liveSession()) {
    freeLine?.();
    throw new Error('Другой звонок уже идёт.');
  }
  const clientCallId = makeDeviceId('web');
  const call = createCall({
    id: placingId(clientCallId),
    chatId,
    kind,
    direction: 'outgoing',
    phase: 'outgoing',
    peer,
    expiresAt: Date.now() + RING_MS,
  });
  call.freeLine = freeLine;
  silencePlayers();
  try {
    await openMedia(call);
    await call.during(placing);
    const details = { chatId, clientCallId, kind, type: kind };
    const request = call.ask('call:initiate', details, { onLateAnswer: cancelOnService });
    placing = request.catch(() => {});
    const reply = await request;
    const id = readCallId(reply);
    if (!id) throw new Error('Сервер не вернул идентификатор звонка.');
    call.iceServers = readIceServers(reply);
    call.resumeToken = toTrimmedString(reply.resumeToken);
    useCallStore.getState().patchSession({ id, expiresAt: readRingEnd(reply, Date.now()) });
    scheduleRingTimeout(call);
    for (const replay of call.heldEvents.splice(0)) replay();
    await call.during(beginPlatformCall(id, peer.name, kind === 'video'));
  } catch (error) {
    if (call.isOver) return;
    const described = describeCallError(error);
    tellEnd('call:cancel', 'cancelled');
    finishCall('unavailable', described);
    throw new Error(described, { cause: error });
  }
}

/**
 * Answers the ringing call. Resolves when the service has confirmed, or when the user has been told about a failure.
 */
export async function acceptCall(): Promise<void> {
  const session = liveSession();
  const call = currentCall();
  if (!call || session?.phase !== 'incoming') return;
  call.timers.stop('ring');
  useCallStore.getState().patchSession({ phase: 'connecting', error: null });
  silencePlayers();
  void dismissPlatformIncomingCall(session.id);
  let sentAnswers = 0;
  try {
    call.freeLine = await call.during(holdLine(), (free) => free?.());
    await openMedia(call);
    const onSend = () => {
      sentAnswers += 1;
    };
    const reply = await call.ask('call:accept', { callId: session.id }, { outlastsFailures: true, onSend });
    call.resumeToken = toTrimmedString(reply.resumeToken);
    // The service may know the call from the first answer, over a connection that has broken since.
    if (sentAnswers > 1) tellService('call:resume', { resumeToken: call.resumeToken });
    takeIceServers(call, reply);
    void connectPeers(call, session);
  } catch (error) {
    if (call.isOver) return;
    const reason = isCaptureRefusal(error) ? 'permissions' : 'connection-failed';
    const described = describeCallError(error);
    // Without a connection, the call rings on elsewhere, and here again with the next one. But without a microphone, the
    // user could not talk then either.
    const mayBeAnswered = sentAnswers > 0 && isSocketConnected();
    if (mayBeAnswered || !call.localStream) tellService('call:reject', { reason });
    finishCall(reason, described);
    // The screen of the call closes soon, so the message is shown outside it too.
    showInAppToast({ title: 'Не удалось ответить', body: described, tone: 'error' });
  }
}

export function declineCall(): void {
  tellService('call:reject', { reason: 'declined' });
  finishCall('declined');
}

/**
 * Ends, cancels or declines the call, depending on its state. A call without an id is cancelled as soon as the service
 * has sent one.
 */
export function endCall(): void {
  const session = liveSession();
  if (!session) return;
  const reason = session.phase === 'outgoing' ? 'cancelled' : 'ended';
  tellEnd(endEventOf(session), reason);
  finishCall(reason);
}

/** New servers replace the earlier ones. */
export function takeIceServers(call: RunningCall, payload: unknown): void {
  const servers = readIceServers(payload);
  if (servers.length > 0) call.iceServers = servers;
}

function endEventOf({ direction, phase }: CallSession): string {
  if (direction === 'incoming' && !currentCall()?.resumeToken) return 'call:reject';
  return phase === 'outgoing' ? 'call:cancel' : 'call:end';
}

async function openMedia(call: RunningCall): Promise<void> {
  const session = liveSession();
  if (!session) return;
  const isVideo = session.kind === 'video';
  if (!(await call.during(ensureCallPermissions(isVideo)))) {
    throw Object.assign(new Error('Нет доступа к микрофону или камере.'), { name: 'NotAllowedError' });
  }
  const speakerEnabled = await call.during(beginPlatformCall(session.id, session.peer.name, isVideo));
  const stream = await call.during(openCallMedia(session.kind, call.facingMode), stopMediaTracks);
  call.takeStream(stream);
  useCallStore.setState({
    microphoneEnabled: true,
    cameraEnabled: stream.getVideoTracks().length > 0,
    speakerEnabled,
    audioPlaybackBlocked: false,
  });
}

/** The user has hung up, but the call is already ringing for the other person. */
function cancelOnService(reply: CallPayload): void {
  const callId = readCallId(reply);
  if (callId) emitCallEvent('call:cancel', { callId, reason: 'cancelled' });
}
