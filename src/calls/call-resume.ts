/** Carries a call on over another socket. */

import { resumeConnection, waitForReconnect } from './call-connection';
import { callSocketRequest, CallRefusal } from './call-events';
import { liveSession } from './call-store';
import { currentCall, failConnection, isPlacing } from './current-call';
import { recoverIncomingCall } from './incoming-calls';

const RETRY_MS = 1000;

/** Sound and picture go on without the socket; only what the two sides say to each other has to wait. */
export function onSocketDisconnect(): void {
  const call = currentCall();
  const phase = liveSession()?.phase;
  if (call && (phase === 'active' || phase === 'connecting')) waitForReconnect(call);
}

export async function onSocketConnect(): Promise<void> {
  const call = currentCall();
  const session = liveSession();
  if (!call || !session) return recoverIncomingCall();
  if (isPlacing(session)) return;
  if (!call.resumeToken) return recoverIncomingCall();
  if (call.isResuming) return;
  call.timers.stop('resume');
  call.isResuming = true;
  try {
    await call.during(callSocketRequest('call:resume', { callId: session.id, resumeToken: call.resumeToken }));
    resumeConnection(call);
  } catch (error) {
    if (call.isOver) return;
    if (isFinal(error)) return failConnection(error);
    waitForReconnect(call);
    call.timers.start('resume', RETRY_MS, () => void onSocketConnect());
  } finally {
    call.isResuming = false;
  }
}

/** The service knows the call no more, or not from this device. */
const isFinal = (error: unknown): boolean =>
  error instanceof CallRefusal &&
  (error.status === 0 || (error.status >= 400 && error.status < 500 && error.status !== 429));
