/** Continues a call over a new socket. */

import { ApiError } from '../core/api/api-errors';
import { resumeConnection, waitForService } from './call-connection';
import { liveSession } from './call-store';
import { currentCall, failConnection, isPlacing } from './current-call';
import { lookForCalls } from './incoming-calls';

const RETRY_MS = 1000;

/** Sound and video continue without the socket. Only the messages between both sides have to wait. */
export function onSocketDisconnect(): void {
  const call = currentCall();
  const phase = liveSession()?.phase;
  if (call && (phase === 'active' || phase === 'connecting')) waitForService(call);
}

export async function onSocketConnect(): Promise<void> {
  const call = currentCall();
  const session = liveSession();
  if (!call || !session) return lookForCalls();
  if (isPlacing(session)) return;
  if (!call.resumeToken) return lookForCalls();
  if (call.isResuming) return;
  call.timers.stop('resume');
  call.isResuming = true;
  try {
    await call.ask('call:resume', { callId: session.id, resumeToken: call.resumeToken });
    resumeConnection(call);
  } catch (error) {
    if (!call.isOver && !isFinal(error)) {
      waitForService(call);
      call.timers.start('resume', RETRY_MS, () => void onSocketConnect());
      return;
    }
    // The service has given the call up, but the two people may not have.
    if (!call.isOver && !call.negotiation.isConnected) failConnection(error);
  } finally {
    call.isResuming = false;
  }
  // While this device was away, somebody may have called, perhaps the same person again.
  await lookForCalls();
}

/** Whether the service no longer knows the call, or no longer accepts this device. */
function isFinal(error: unknown): boolean {
  const status = error instanceof ApiError ? error.status : undefined;
  return status === 0 || (status !== undefined && status >= 400 && status < 500 && status !== 429);
}
