/** Connects the two sides of a call, and reconnects them after an interruption. */

import { FALLBACK_ICE_SERVERS, getCallIceServers } from './calls-api';
import { type CallSession, liveSession, useCallStore } from './call-store';
import {
  emitMediaState,
  failConnection,
  finishCall,
  type RunningCall,
  scheduleRingTimeout,
  tellEnd,
  tellService,
} from './current-call';

const CONNECT_LIMIT_MS = 30_000;
const RECONNECT_LIMIT_MS = 18_000;
/** Many interruptions end on their own within this time. */
const RESTART_AFTER_MS = 2000;

/** Called when both sides have accepted the call. */
export async function connectPeers(call: RunningCall, { id }: CallSession): Promise<void> {
  call.isAnswered = true;
  scheduleConnectionTimeout(call);
  try {
    const iceServers = await call.during(loadIceServers(call, id));
    if (!call.localStream) return;
    call.negotiation.open(call.localStream, iceServers, {
      onSend: tellService,
      onRemoteStream: (remoteStream) => {
        useCallStore.setState({ remoteStream });
        guardAgainstFeedback(call);
      },
      onConnectionState: (state) => handleConnectionState(call, state),
      onFailure: failConnection,
      onHangUp: () => {
        // The service may not know it, and would take both people for busy.
        tellEnd('call:end', 'ended');
        finishCall('ended');
      },
    });
    call.negotiation.start();
    emitMediaState();
  } catch (error) {
    if (!call.isOver) failConnection(error);
  }
}

export function guardAgainstFeedback(call: RunningCall): void {
  const [local] = call.localStream?.getAudioTracks() ?? [];
  const [remote] = useCallStore.getState().remoteStream?.getAudioTracks() ?? [];
  if (local && remote) call.feedback.start(local, remote, () => call.applyMicrophone());
}

/** Called when one side's socket is connected again. Messages sent in the meantime may be lost. */
export function resumeConnection(call: RunningCall): void {
  const { peerConnection } = call.negotiation;
  call.negotiation.repeatOffer();
  if (call.negotiation.isConnected) {
    handleConnected(call);
  } else if (peerConnection) {
    call.hasRestartedIce = false;
    recoverConnection(call);
  } else if (!call.isAnswered && liveSession()?.phase === 'reconnecting') {
    call.timers.stop('reconnect');
    useCallStore.getState().patchSession({ phase: 'outgoing' });
    scheduleRingTimeout(call);
  }
  emitMediaState();
}

/** Gives the call some time to reconnect. */
function waitForReconnect(call: RunningCall): void {
  useCallStore.getState().patchSession({ phase: 'reconnecting' });
  call.timers.startOnce('reconnect', RECONNECT_LIMIT_MS, () => {
    failConnection(new Error('Соединение потеряно. Проверьте интернет и попробуйте снова.'));
  });
}

/** Called when one side has lost the service. Without the service, the call goes on while both sides hear each other. */
export function waitForService(call: RunningCall): void {
  if (!call.negotiation.isConnected) waitForReconnect(call);
}

function handleConnectionState(call: RunningCall, state: RTCPeerConnectionState): void {
  if (state === 'connected') return handleConnected(call);
  if (state === 'failed') return recoverConnection(call);
  if (state !== 'disconnected') return;
  call.quality.distrust();
  waitForReconnect(call);
  call.timers.startOnce('ice-restart', RESTART_AFTER_MS, () => recoverConnection(call));
}

function handleConnected(call: RunningCall): void {
  const { peerConnection } = call.negotiation;
  const session = liveSession();
  if (!peerConnection || !session) return;
  call.quality.start(peerConnection);
  call.timers.stop('connection', 'reconnect', 'ice-restart');
  call.hasRestartedIce = false;
  // This uses the device's own clock, because the clock of the service may differ.
  const connectedAt = session.connectedAt ?? Date.now();
  useCallStore.getState().patchSession({ phase: 'active', connectedAt, error: null });
  emitMediaState();
  if (call.isConnectionReported) return;
  call.isConnectionReported = true;
  call.ask('call:connected', { callId: session.id }).catch(() => {
    call.isConnectionReported = false; // The next connection reports again.
  });
}

/** Restarts the connection, but only once in each interruption. */
function recoverConnection(call: RunningCall): void {
  call.quality.distrust();
  waitForReconnect(call);
  if (call.hasRestartedIce) return;
  call.hasRestartedIce = true;
  call.negotiation.restartIce();
}

function scheduleConnectionTimeout({ timers }: RunningCall): void {
  timers.start('connection', CONNECT_LIMIT_MS, () => {
    const phase = liveSession()?.phase;
    if (phase !== 'connecting' && phase !== 'reconnecting') return;
    failConnection(new Error('Не удалось установить защищённое соединение.'));
  });
}

async function loadIceServers({ iceServers }: RunningCall, callId: string): Promise<RTCIceServer[]> {
  if (iceServers.length > 0) return iceServers;
  const asked = await getCallIceServers(callId).catch(() => []);
  return asked.length > 0 ? asked : [...FALLBACK_ICE_SERVERS];
}
