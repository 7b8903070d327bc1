/** Handles messages of the service about this device's call. */

import { toTrimmedString } from '../core/text/values';
import { takeIceServers } from './call-actions';
import { connectPeers, resumeConnection, waitForService } from './call-connection';
import { mergeCallPayload, readCallExpiry, readCallId, readRingEnd, readSessionDescription } from './call-payload';
import { type CallSession, liveSession, useCallStore } from './call-store';
import { currentCall, finishCall, placingId, type RunningCall } from './current-call';
import { onIncoming } from './incoming-calls';

/**
 * Once this many messages are waiting, later ones are dropped.
 */
const MAX_HELD_EVENTS = 8;

type Handler = (payload: unknown) => void;
type CallHandler = (payload: Record<string, unknown>, call: RunningCall, session: CallSession) => void;

/**
 * alsoWhilePlacing has to be the outer wrapper: while placing, the session still has its pending
 * id, so ofThisCall alone would discard the message as foreign. "call:incoming" has no wrapper
 * because it need not concern the current call.
 */
export const CALL_SERVER_EVENTS: Record<string, Handler> = {
  'call:incoming': onIncoming,
  'call:ringing': ofThisCall(onRinging),
  'call:accepted': alsoWhilePlacing(ofThisCall(onAccepted)),
  'call:rejected': alsoWhilePlacing(ofThisCall(({ reason }) => finishCall(toTrimmedString(reason) || 'declined'))),
  'call:ended': alsoWhilePlacing(ofThisCall(onEnded)),
  'call:answered-elsewhere': ofThisCall(() => finishCall('replaced')),
  'call:offer': ofThisCall(takeDescription('offer')),
  'call:answer': ofThisCall(takeDescription('answer')),
  'call:ice-candidate': ofThisCall((payload, { negotiation }) => negotiation.receiveCandidate(payload)),
  'call:media-state': ofThisCall(onRemoteMediaState),
  'call:reconnecting': ofThisCall(onReconnecting),
  'call:resumed': ofThisCall((_payload, call) => resumeConnection(call)),
};

/** Ignores messages about other calls. */
function ofThisCall(handle: CallHandler): Handler {
  // Call and session are looked up when the handler runs, so a held message is compared with the
  // id that the session has by then. After the end of a call, liveSession gives null and the
  // message is ignored.
  return (payload) => {
    const call = currentCall();
    const session = liveSession();
    if (call && session && session.id === readCallId(payload)) handle(mergeCallPayload(payload), call, session);
  };
}

/**
 * The other person may answer before the service has sent this device the call's id. Such messages are kept until then.
 */
function alsoWhilePlacing(handle: Handler): Handler {
  return (payload) => {
    const clientCallId = toTrimmedString(mergeCallPayload(payload).clientCallId);
    // The pending id is rebuilt from the message: clientCallId "7" matches the session
    // "pending-7". On a match, held is the array, which counts as true even when empty.
    const held = liveSession()?.id === placingId(clientCallId) && currentCall()?.heldEvents;
    if (!held) handle(payload);
    else if (held.length < MAX_HELD_EVENTS) held.push(() => handle(payload));
  };
}

function onRinging(payload: unknown, _call: RunningCall, { phase }: CallSession): void {
  // A late message must not touch a call that is already connecting, and one without an expiry
  // leaves the present expiresAt.
  if (phase !== 'outgoing' || readCallExpiry(payload) === null) return;
  useCallStore.getState().patchSession({ expiresAt: readRingEnd(payload, Date.now()) });
}

function onAccepted(payload: unknown, call: RunningCall, session: CallSession): void {
  // This device is still ringing, so the call was accepted somewhere else.
  if (session.phase === 'incoming') return finishCall('replaced');
  // An incoming call past the ringing was answered here and needs nothing more. A repeated message
  // must not start connecting again.
  if (session.direction === 'incoming' || call.isAnswered) return;
  takeIceServers(call, payload);
  call.timers.stop('ring', 'reconnect');
  useCallStore.getState().patchSession({ phase: 'connecting' });
  // The session is the snapshot from before the patch, so its phase is still the old one here.
  void connectPeers(call, session);
}

/** The service also ends a call when one side has lost the service for long. The two people may still hear each other. */
function onEnded(payload: Record<string, unknown>, { negotiation }: RunningCall): void {
  const reason = toTrimmedString(payload.reason) || 'ended';
  // Only "connection-failed" can be overruled by a working connection. Every other reason ends the
  // call in either case.
  if (reason !== 'connection-failed' || !negotiation.isConnected) finishCall(reason);
}

function takeDescription(type: 'offer' | 'answer'): CallHandler {
  return (payload, { negotiation }) => {
    const description = readSessionDescription(payload, type);
    if (description) negotiation.receiveDescription(description);
  };
}

/**
 * Fields that are missing or not boolean keep their state. microphoneEnabled wins over muted,
 * which has the opposite sense: muted true gives remoteMicrophoneEnabled false.
 */
function onRemoteMediaState({ microphoneEnabled, muted, cameraEnabled }: Record<string, unknown>): void {
  if (typeof microphoneEnabled === 'boolean') useCallStore.setState({ remoteMicrophoneEnabled: microphoneEnabled });
  else if (typeof muted === 'boolean') useCallStore.setState({ remoteMicrophoneEnabled: !muted });
  if (typeof cameraEnabled === 'boolean') useCallStore.setState({ remoteCameraEnabled: cameraEnabled });
}

function onReconnecting(_payload: unknown, call: RunningCall, { phase }: CallSession): void {
  if (phase !== 'incoming' && phase !== 'outgoing') waitForService(call);
}
