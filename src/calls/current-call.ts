/** The page's only call: its resources, and its end. */

import { getSocket } from '../core/connection/socket';
import { emitAppEvent } from '../core/events';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { useAudioPlayerStore } from '../message/audio/audio-player';
import { claimPlayback } from '../message/audio/playback-registry';
import type { CameraFacing } from '../platform/browser/camera';
import { holdAlone } from '../platform/browser/page-locks';
import { CALL_IS_OVER, type CallRequestOptions, callSocketRequest, emitCallEvent } from './call-events';
import { describeCallError, stopMediaTracks } from './call-media';
import { CallNegotiation } from './call-negotiation';
import { dismissPlatformIncomingCall, endPlatformCall } from './call-platform';
import type { CallPayload } from './call-payload';
import { type CallSession, liveSession, useCallStore } from './call-store';
import { CallTimers } from './call-timers';
import { FeedbackGuard } from './feedback-guard';
import { QualityMonitor } from './quality-monitor';

/** How long the screen shows why a call has ended. */
const SHOW_END_MS = 1800;
const SHORTEST_RING_MS = 250;
/** Why a ringing call ends when nobody answers or declines it. */
const UNANSWERED = ['missed', 'timeout', 'cancelled'];

/** All resources of a call on this device. They are released together. Steps that are still running then fail. */
export class RunningCall {
  isOver = false;
  localStream: MediaStream | null = null;
  facingMode: CameraFacing = 'user';
  /** The servers from the service; empty until it has sent some. */
  iceServers: RTCIceServer[] = [];
  /**
   * Proves to the service that this device may continue the call over a new socket. Set when the call is placed or
   * answered.
   */
  resumeToken = '';
  /** Whether both sides have accepted the call. */
  isAnswered = false;
  /** Whether the service knows that both sides are connected. */
  isConnectionReported = false;
  /** Whether an audio change is running. There is only one at a time. */
  isChangingAudio = false;
  /** Counts the camera changes. Only the latest one takes effect. */
  cameraOperation = 0;
  /** Whether the service is being asked to continue the call over this socket. */
  isResuming = false;
  /** Whether the connection was already restarted in this interruption. */
  hasRestartedIce = false;
  readonly timers = new CallTimers();
  readonly quality = new QualityMonitor();
  readonly feedback = new FeedbackGuard();
  readonly negotiation: CallNegotiation;
  /** Messages about the call that came before its id. */
  readonly heldEvents: (() => void)[] = [];
  /** Lets the user's other pages call again. */
  freeLine: (() => void) | null = null;

  constructor({ direction, kind, peer }: CallSession) {
    const isCaller = direction === 'outgoing';
    const isPolite = yieldsTo(peer.id) ?? !isCaller;
    this.negotiation = new CallNegotiation({ isCaller, isPolite, hasVideo: kind === 'video' });
  }

  /** Waits for a step of the call. If the call has ended meanwhile, this discards the result and fails. */
  async during<T>(step: Promise<T>, discard?: (late: T) => void): Promise<T> {
    const result = await step;
    if (!this.isOver) return result;
    discard?.(result);
    throw new Error(CALL_IS_OVER);
  }

  /** Sends a request of this call, unless the call has ended by then. `onLateAnswer` also gets an answer after its end. */
  ask(event: string, payload: CallPayload, options: Omit<CallRequestOptions, 'isWanted'> = {}): Promise<CallPayload> {
    const isWanted = () => !this.isOver;
    return this.during(callSocketRequest(event, payload, { ...options, isWanted }), options.onLateAnswer);
  }

  /** Replaces the present track of the same kind, and stops the old one. */
  async replaceTrack(next: MediaStreamTrack): Promise<void> {
    await this.negotiation.sendTrack(next);
    if (this.isOver) return next.stop();
    // The microphone and the camera can change at the same time, so this must read the tracks after waiting. A track that
    // is not in the stream could neither be muted nor stopped.
    const tracks = this.localStream?.getTracks() ?? [];
    const old = tracks.find(({ kind }) => kind === next.kind);
    this.takeStream(new MediaStream([...tracks.filter((track) => track !== old), next]));
    old?.stop();
  }

  takeStream(localStream: MediaStream): void {
    this.localStream = localStream;
    useCallStore.setState({ localStream });
    for (const camera of localStream.getVideoTracks()) {
      // It was unplugged. The other person would go on looking at its last picture.
      camera.onended = () => {
        useCallStore.setState({ cameraEnabled: false });
        emitMediaState();
      };
    }
  }

  /** Opens the microphone if the user wants this and there is no acoustic feedback. */
  applyMicrophone(): void {
    const isOpen = useCallStore.getState().microphoneEnabled && !this.feedback.isHolding;
    for (const track of this.localStream?.getAudioTracks() ?? []) track.enabled = isOpen;
  }

  release(): void {
    this.isOver = true;
    this.freeLine?.();
    this.timers.stopAll();
    this.quality.stop();
    this.feedback.stop();
    this.negotiation.close();
    stopMediaTracks(this.localStream);
  }
}

/** Keeps the user's other pages from calling somebody while this one talks. Resolves with null if one of them does. */
export const holdLine = (): Promise<(() => void) | null> => holdAlone('chat-call');

let current: RunningCall | null = null;
let endTimer: ReturnType<typeof setTimeout> | undefined;

export const currentCall = (): RunningCall | null => current;

export function createCall(
  details: Omit<CallSession, 'createdAt' | 'connectedAt' | 'endReason' | 'error'>,
): RunningCall {
  clearTimeout(endTimer);
  const session = { ...details, createdAt: Date.now(), connectedAt: null, endReason: null, error: null };
  useCallStore.getState().begin(session);
  current = new RunningCall(session);
  return current;
}

/** Ends the call on this device. `error` is a message for the user. */
export function finishCall(reason: string, error: string | null = null): void {
  const session = liveSession();
  if (!current || !session) return;
  current.release();
  current = null;
  void dismissPlatformIncomingCall(session.id);
  const finished = { ...session, phase: error ? ('error' as const) : ('ended' as const), endReason: reason, error };
  useCallStore.setState({
    session: finished,
    localStream: null,
    remoteStream: null,
    microphoneEnabled: false,
    cameraEnabled: false,
    speakerEnabled: false,
    remoteMicrophoneEnabled: true,
    remoteCameraEnabled: true,
    audioPlaybackBlocked: false,
    // The large screen says how the call has ended.
    isMinimized: false,
  });
  void endPlatformCall();
  if (session.phase === 'incoming' && UNANSWERED.includes(reason)) reportMissedCall(session);
  endTimer = setTimeout(() => {
    if (useCallStore.getState().session === finished) useCallStore.getState().reset();
  }, SHOW_END_MS);
}

export const reportMissedCall = ({ id, chatId, peer }: Pick<CallSession, 'id' | 'chatId' | 'peer'>): void =>
  void emitAppEvent('chat-call-missed', { callId: id, chatId, name: peer.name });

/** Ends the call if nobody answers in time. */
export function scheduleRingTimeout({ timers }: RunningCall): void {
  const session = liveSession();
  if (!session) return;
  timers.start('ring', Math.max(SHORTEST_RING_MS, session.expiresAt - Date.now()), () => {
    const phase = liveSession()?.phase;
    if (phase === 'incoming') finishCall('missed');
    if (phase !== 'outgoing') return;
    tellEnd('call:end', 'timeout');
    finishCall('timeout');
  });
}

/** Ends a failed call on both sides. */
export function failConnection(error: unknown): void {
  tellEnd('call:end', 'connection-failed');
  finishCall('connection-failed', describeCallError(error));
}

/** Sends a message about the call. Does nothing while the call has no id. */
export function tellService(event: string, payload: Record<string, unknown> = {}): void {
  const session = liveSession();
  if (session && !isPlacing(session)) emitCallEvent(event, { callId: session.id, ...payload });
}

/** Ends the call at the service. Without a connection, this waits for the next one. */
export function tellEnd(event: string, reason: string): void {
  const socket = getSocket();
  const { id: callId } = liveSession() ?? {};
  const resumeToken = current?.resumeToken;
  // The service accepts the end only over a connection that has taken the call over.
  if (resumeToken && !socket.connected) socket.emit('call:resume', { callId, resumeToken }, () => {});
  tellService(event, { reason });
}

/** Tells the other side whether this side's microphone and camera are on. */
export function emitMediaState(): void {
  const { session, microphoneEnabled, cameraEnabled } = useCallStore.getState();
  const isVideo = session?.kind === 'video';
  tellService('call:media-state', { microphoneEnabled, cameraEnabled: isVideo && cameraEnabled });
}

const PLACING = 'pending-';
export const placingId = (clientCallId: string): string => PLACING + clientCallId;
/** Whether the service has not yet sent an id for the call. */
export const isPlacing = ({ id }: CallSession): boolean => id.startsWith(PLACING);

/** Ends voice messages and music, and pauses films. They would disturb the call. */
export function silencePlayers(): void {
  useAudioPlayerStore.getState().stop();
  claimPlayback('call');
}

/** Both sides compare the same two ids, so exactly one of them is polite. */
function yieldsTo(peerId: string): boolean | null {
  const ownId = getSignedInUserId();
  return ownId && peerId ? ownId.localeCompare(peerId, 'en', { numeric: true }) > 0 : null;
}
