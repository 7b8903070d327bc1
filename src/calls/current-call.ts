/** The one call of this page: what it holds, and how it ends. */

import { getSignedInUserId } from '../core/stores/signed-in-user';
import { useAudioPlayerStore } from '../message/audio/audio-player';
import type { CameraFacing } from '../platform/camera';
import { emitCallEvent } from './call-events';
import { describeCallError, stopMediaTracks } from './call-media';
import { CallNegotiation } from './call-negotiation';
import { dismissPlatformIncomingCall, endPlatformCall } from './call-platform';
import { type CallSession, liveSession, useCallStore } from './call-store';
import { CallTimers } from './call-timers';
import { FeedbackGuard } from './feedback-guard';
import { QualityMonitor } from './quality-monitor';

/** How long the reason of an end stays on screen. */
const SHOW_END_MS = 1800;
const SHORTEST_RING_MS = 250;
const CALL_IS_OVER = 'Звонок уже завершён.';

/** All that a call holds on this device. It is let go at once, and whoever works for the call then stops. */
export class RunningCall {
  isOver = false;
  localStream: MediaStream | null = null;
  facingMode: CameraFacing = 'user';
  /** What the service named for this call; empty while it has not. */
  iceServers: RTCIceServer[] = [];
  /** Lets another socket carry the call on; given once the call is placed or answered. */
  resumeToken = '';
  /** Both sides want it. */
  isAnswered = false;
  /** The service knows that both sides have found each other. */
  isConnectionReported = false;
  /** One change of sound at a time. */
  isChangingAudio = false;
  /** Counts the changes of the camera: only the latest one matters. */
  cameraOperation = 0;
  /** The service is being asked to carry it on over this socket. */
  isResuming = false;
  /** A new way was looked for in this interruption. */
  hasRestartedIce = false;
  readonly timers = new CallTimers();
  readonly quality = new QualityMonitor();
  readonly feedback = new FeedbackGuard();
  readonly negotiation: CallNegotiation;
  /** What the service said of the call before it said which one it is. */
  readonly heldEvents: (() => void)[] = [];

  constructor({ direction, peer }: CallSession) {
    const isCaller = direction === 'outgoing';
    this.negotiation = new CallNegotiation({ isCaller, isPolite: yieldsTo(peer.id) ?? !isCaller });
  }

  /** Waits for a step of the call. If the call ends meanwhile, the result is discarded and this fails. */
  async during<T>(step: Promise<T>, discard?: (late: T) => void): Promise<T> {
    const result = await step;
    if (!this.isOver) return result;
    discard?.(result);
    throw new Error(CALL_IS_OVER);
  }

  /** Sends a track in place of the present one of its kind, which is stopped. */
  async replaceTrack(next: MediaStreamTrack): Promise<void> {
    const tracks = this.localStream?.getTracks() ?? [];
    const old = tracks.find(({ kind }) => kind === next.kind);
    const sender = this.negotiation.peerConnection?.getSenders().find(({ track }) => track && track === old);
    await sender?.replaceTrack(next);
    if (this.isOver) return next.stop();
    this.localStream = new MediaStream([...tracks.filter((track) => track !== old), next]);
    useCallStore.setState({ localStream: this.localStream });
    old?.stop();
  }

  /** The microphone is open while the user wants it and nothing feeds back. */
  applyMicrophone(): void {
    const isOpen = useCallStore.getState().microphoneEnabled && !this.feedback.isHolding;
    for (const track of this.localStream?.getAudioTracks() ?? []) track.enabled = isOpen;
  }

  release(): void {
    this.isOver = true;
    this.timers.stopAll();
    this.quality.stop();
    this.feedback.stop();
    this.negotiation.close();
    stopMediaTracks(this.localStream);
  }
}

let current: RunningCall | null = null;
let endTimer: ReturnType<typeof setTimeout> | undefined;

export const currentCall = (): RunningCall | null => current;

export function beginCall(
  details: Omit<CallSession, 'createdAt' | 'connectedAt' | 'endReason' | 'error'>,
): RunningCall {
  clearTimeout(endTimer);
  const session = { ...details, createdAt: Date.now(), connectedAt: null, endReason: null, error: null };
  useCallStore.getState().begin(session);
  current = new RunningCall(session);
  return current;
}

/** Ends the call on this device; an `error` is what the user reads. */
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
  });
  void endPlatformCall();
  endTimer = setTimeout(() => {
    if (useCallStore.getState().session === finished) useCallStore.getState().reset();
  }, SHOW_END_MS);
}

/** Ends the ringing when nobody answers. */
export function scheduleRingTimeout({ timers }: RunningCall): void {
  const session = liveSession();
  if (!session) return;
  timers.start('ring', Math.max(SHORTEST_RING_MS, session.expiresAt - Date.now()), () => {
    const phase = liveSession()?.phase;
    if (phase === 'incoming') finishCall('missed');
    if (phase !== 'outgoing') return;
    tellService('call:end', { reason: 'timeout' });
    finishCall('timeout');
  });
}

/** Ends a call that cannot go on, here and for the other side. */
export function failConnection(error: unknown): void {
  tellService('call:end', { reason: 'connection-failed' });
  finishCall('connection-failed', describeCallError(error));
}

/** Says something about the call, once the service knows it. */
export function tellService(event: string, payload: Record<string, unknown> = {}): void {
  const session = liveSession();
  if (session && !isPlacing(session)) emitCallEvent(event, { callId: session.id, ...payload });
}

/** Tells the other side whether it can hear and see this one. */
export function emitMediaState(): void {
  const { session, microphoneEnabled, cameraEnabled } = useCallStore.getState();
  const isVideo = session?.kind === 'video';
  tellService('call:media-state', { microphoneEnabled, cameraEnabled: isVideo && cameraEnabled });
}

const PLACING = 'pending-';
export const placingId = (clientCallId: string): string => PLACING + clientCallId;
/** The service has not answered yet, so that the call has no name there. */
export const isPlacing = ({ id }: CallSession): boolean => id.startsWith(PLACING);

/** A voice message must not sound over the call. */
export const silencePlayer = (): void => useAudioPlayerStore.getState().stop();

/** Both sides compare the same two ids, so that exactly one of them yields. */
function yieldsTo(peerId: string): boolean | null {
  const ownId = getSignedInUserId();
  return ownId && peerId ? ownId.localeCompare(peerId, 'en', { numeric: true }) > 0 : null;
}
