import { create } from 'zustand';
import type { AvatarColor } from '../core/text/initials';

export type CallKind = 'audio' | 'video';
export type CallPhase = 'outgoing' | 'incoming' | 'connecting' | 'active' | 'reconnecting' | 'ended' | 'error';

export interface CallPeer {
  id: string;
  name: string;
  initials: string;
  avatar?: string;
  color: AvatarColor;
}

/** The one call as screens see it. */
export interface CallSession {
  /** The service's id; "pending-" and the client's own id until the service has answered. */
  id: string;
  /** Empty when an incoming call names no chat. */
  chatId: string;
  kind: CallKind;
  direction: 'incoming' | 'outgoing';
  phase: CallPhase;
  peer: CallPeer;
  createdAt: number;
  /** When this device first heard the other side. */
  connectedAt: number | null;
  /** Until when an unanswered call rings. */
  expiresAt: number;
  /** "cancelled", "ended", "declined", "busy", "timeout", "missed", "replaced" …, or what the service named. */
  endReason: string | null;
  /** What to tell the user; set exactly when the phase is "error". */
  error: string | null;
}

interface CallState {
  session: CallSession | null;
  localStream: MediaStream | null;
  remoteStream: MediaStream | null;
  microphoneEnabled: boolean;
  cameraEnabled: boolean;
  /** The phone's loudspeaker. */
  speakerEnabled: boolean;
  remoteMicrophoneEnabled: boolean;
  remoteCameraEnabled: boolean;
  /** The browser plays the other side only after a press. */
  audioPlaybackBlocked: boolean;

  /** Puts a new call on screen, in place of one that is over. */
  begin: (session: CallSession) => void;
  patchSession: (patch: Partial<CallSession>) => void;
  /** Takes a call that is over off the screen. */
  reset: () => void;
}

const NO_CALL = {
  session: null,
  localStream: null,
  remoteStream: null,
  microphoneEnabled: true,
  cameraEnabled: true,
  speakerEnabled: false,
  remoteMicrophoneEnabled: true,
  remoteCameraEnabled: true,
  audioPlaybackBlocked: false,
};

/** The calls write it; screens read it, and `reset` it. */
export const useCallStore = create<CallState>()((set) => ({
  ...NO_CALL,
  begin: (session) => set({ ...NO_CALL, session, cameraEnabled: session.kind === 'video' }),
  patchSession: (patch) => set(({ session }) => ({ session: session && { ...session, ...patch } })),
  reset: () => set(NO_CALL),
}));

export const isCallSessionOver = (session: CallSession | null): boolean =>
  session?.phase === 'ended' || session?.phase === 'error';

/** The call that rings or runs now. */
export function liveSession(): CallSession | null {
  const { session } = useCallStore.getState();
  return isCallSessionOver(session) ? null : session;
}

/** Tells when somebody begins to talk on this device: a call was placed or answered. */
export const onCallTaken = (listener: () => void): (() => void) =>
  useCallStore.subscribe(({ session }, before) => {
    if (isTaken(session) && !isTaken(before.session)) listener();
  });

const isTaken = (session: CallSession | null): boolean =>
  session !== null && session.phase !== 'incoming' && !isCallSessionOver(session);
