/**
 * Incoming calls: reported by the service, found after a time without a socket, or answered on the phone's call screen.
 */

import { getStoredAccountAuthToken, listStoredAccounts } from '../core/account/stored-accounts';
import { emitOnceAs, isSocketConnected } from '../core/connection/socket';
import { keepTrying } from '../core/on-return';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { useChatStore } from '../core/stores/chat-store';
import { firstOf, toTrimmedString } from '../core/text/values';
import type { NativeCallAction } from '../platform/phone/call-service';
import { pause } from '../platform/browser/pause';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { acceptCall, declineCall, endCall, takeIceServers } from './call-actions';
import { callSocketRequest, emitCallEvent } from './call-events';
import {
  type CallPayload,
  readCallId,
  readIncomingCall,
  readRingEnd,
  readStateReplyCall,
  RING_MS,
} from './call-payload';
import { acknowledgeCallAction, dismissPlatformIncomingCall, endPlatformCall } from './call-platform';
import { type CallSession, isCallSessionOver, liveSession, useCallStore } from './call-store';
import { createCall, currentCall, finishCall, reportMissedCall, scheduleRingTimeout, tellEnd } from './current-call';

const ASK_AGAIN_MS = 1500;

/** A press on the phone's call screen, for a call that this page does not know yet. */
let pendingAction: NativeCallAction | null = null;
/** Counts the questions for a ringing call. Only the answer to the latest one counts. */
let question = 0;

export function onIncoming(payload: unknown): void {
  const id = readCallId(payload);
  const live = liveSession();
  if (!id || live?.id === id) return;
  const findChat = (chatId: string) => useChatStore.getState().chats.find((chat) => chat.id === chatId);
  const caller = readIncomingCall(payload, findChat);
  if (live) {
    if (!isGivenUp(live, caller.peer.id)) {
      emitCallEvent('call:reject', { callId: id, reason: 'busy' });
      return reportMissedCall({ id, ...caller });
    }
    if (live.phase === 'incoming') emitCallEvent('call:reject', { callId: live.id, reason: 'busy' });
    else tellEnd('call:end', 'connection-failed');
    finishCall('replaced');
  }

  const expiresAt = readRingEnd(payload, Date.now());
  const call = createCall({ ...caller, id, direction: 'incoming', phase: 'incoming', expiresAt });
  takeIceServers(call, payload);
  scheduleRingTimeout(call);

  const action = pendingAction;
  if (!action || action.callId !== id) return;
  pendingAction = null;
  onNativeAction(action);
}

/**
 * Whoever calls again has lost the first call, perhaps with the whole device. Nobody would hear its answer, and nobody is
 * there to go on talking to. If they are still heard, another device of theirs is calling.
 */
const isGivenUp = ({ phase, peer }: CallSession, callerId: string): boolean =>
  phase !== 'outgoing' && peer.id !== '' && peer.id === callerId && !currentCall()?.negotiation.isHeard;

/**
 * Asks the service for a ringing call: the page may have missed its beginning or end while disconnected. The service tells
 * of one call at a time, and for a moment still of the former one, which is over here. Then, or if the answer is lost, this
 * asks again as long as such a call can ring.
 */
export async function lookForCalls(formerId?: string, until = Date.now() + RING_MS): Promise<void> {
  const action = pendingAction;
  if (action && isStale(action)) return discardNativeAction(action);

  const before = liveSession();
  const asked = ++question;
  const reply = await callSocketRequest('call:state', action ? { callId: action.callId } : {}).catch(() => null);
  if (asked !== question) return;
  const ringing = readRinging(readStateReplyCall(reply));
  const id = readCallId(ringing);
  if (!reply || (id && id === formerId)) {
    // Without a connection, the next one brings the next question.
    if (!pendingAction && (!isSocketConnected() || Date.now() > until)) return;
    await pause(ASK_AGAIN_MS);
    return asked === question ? lookForCalls(formerId, until) : undefined;
  }

  const shown = liveSession();
  // With an action, the answer is about that call only.
  if (!action && shown?.phase === 'incoming' && shown.id === before?.id && shown.id !== id) {
    finishCall('ended');
    // The service does not say whether the caller gave up, or another device of the user took the call. Nobody should
    // miss a call without learning of it.
    reportMissedCall(shown);
  }
  if (ringing) onIncoming(ringing);
  if (action && pendingAction === action) {
    discardNativeAction(action);
    if (action.action === 'answer') tellOfLostCall();
  }
  // The user is busy, and the caller knows it now. So should the next one.
  if (id && liveSession()?.id !== id) await lookForCalls(id, until);
}

/** Looks for the next caller when a call is taken or over. The returned function stops this. */
export const lookBehindCalls = (): (() => void) =>
  useCallStore.subscribe(({ session }, before) => {
    if (!session || session.phase === before.session?.phase || !isSocketConnected()) return;
    if (session.phase === 'active' || isCallSessionOver(session)) void lookForCalls(session.id);
  });

/** Carries out a press on the phone's own call screen. */
export function onNativeAction(action: NativeCallAction): void {
  if (!action.callId) return;
  if (isStale(action)) return discardNativeAction(action);
  const { session } = useCallStore.getState();
  if (session?.id !== action.callId) return awaitCall(action);
  if (isCallSessionOver(session)) return discardNativeAction(action);

  switch (action.action) {
    case 'answer':
      if (session.phase === 'incoming') void acceptCall().then(() => completeNativeAction(action));
      else if (currentCall()?.resumeToken) completeNativeAction(action);
      return;
    case 'decline':
      declineCall();
      break;
    case 'end':
      endCall();
      break;
  }
  completeNativeAction(action);
}

/** Drops what still waits for an answer of the service. */
export function forgetIncomingCalls(): void {
  question += 1;
  pendingAction = null;
}

/** The call, if it rings for this user. */
function readRinging(call: CallPayload | null): CallPayload | null {
  const isForUser = toTrimmedString(call && firstOf(call, 'calleeId', 'callee_id')) === getSignedInUserId();
  return call?.status === 'ringing' && isForUser ? call : null;
}

function awaitCall(action: NativeCallAction): void {
  const isKnown = pendingAction?.callId === action.callId;
  const otherId = action.recipientUserId === getSignedInUserId() ? undefined : action.recipientUserId;
  if (otherId && action.action === 'decline') return void declineAs(otherId, action);
  if (liveSession() || (isKnown && action.action === 'open')) return;
  if (otherId && action.action === 'answer') return void answerAs(otherId, action);
  pendingAction = { ...action, expiresAt: action.expiresAt ?? Date.now() + RING_MS };
  void lookForCalls();
}

/** Opens the account that is called. Its page gets the press again, because nobody has acknowledged it. */
async function answerAs(accountId: string, action: NativeCallAction): Promise<void> {
  const { openAccount } = await keepTrying(() => import('../auth/open-account'));
  if (!(await openAccount(accountId, '/m'))) discardNativeAction(action);
}

/** Declines in the name of the account that is called, without leaving the one in use. */
async function declineAs(accountId: string, action: NativeCallAction): Promise<void> {
  discardNativeAction(action);
  try {
    const token = await getStoredAccountAuthToken(accountId);
    if (token) await emitOnceAs(token, 'call:reject', { callId: action.callId, reason: 'declined' });
  } catch (error) {
    console.warn('[call] the caller does not learn that the call was declined', error);
  }
}

function tellOfLostCall(): void {
  const isShared = listStoredAccounts().length > 1;
  const body = isShared ? 'Звонок уже закончился или пришёл на другой аккаунт.' : 'Звонок уже закончился.';
  showInAppToast({ title: 'Не удалось ответить', body, tone: 'error' });
}

const isStale = ({ expiresAt }: NativeCallAction): boolean => expiresAt !== undefined && expiresAt <= Date.now();

function completeNativeAction(action: NativeCallAction): void {
  const isPending = pendingAction === action || (action.actionId && pendingAction?.actionId === action.actionId);
  if (isPending) pendingAction = null;
  void acknowledgeCallAction(action);
}

function discardNativeAction(action: NativeCallAction): void {
  completeNativeAction(action);
  void dismissPlatformIncomingCall(action.callId);
  if (!liveSession()) void endPlatformCall();
}
