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

/** The data of the call for the screens. */
export interface CallSession {
  /** The id from the service. Until the service has answered, "pending-" and an id from this device. */
  id: string;
  /** Empty when an incoming call has no chat. */
  chatId: string;
  kind: CallKind;
  direction: 'incoming' | 'outgoing';
  phase: CallPhase;
  peer: CallPeer;
  createdAt: number;
  /** When both sides were first connected, by this device's clock. */
  connectedAt: number | null;
  /** When the ringing ends if nobody answers. */
  expiresAt: number;
  /**
   * "cancelled", "ended", "declined", "busy", "timeout", "missed", "replaced" …, or another reason from the service.
   */
  endReason: string | null;
  /** The message for the user. Set only in the phase "error". */
  error: string | null;
}

interface CallState {
  session: CallSession | null;
  localStream: MediaStream | null;
  remoteStream: MediaStream | null;
  microphoneEnabled: boolean;
  cameraEnabled: boolean;
  /** Whether the phone's loudspeaker is on. */
  speakerEnabled: boolean;
  remoteMicrophoneEnabled: boolean;
  remoteCameraEnabled: boolean;
  /** Whether the browser needs a press before it plays the other person's sound. */
  audioPlaybackBlocked: boolean;
  /** Whether the call is only a bar, so that the user can read and write. */
  isMinimized: boolean;

  /** Shows a new call. A finished one disappears. */
  begin: (session: CallSession) => void;
  patchSession: (patch: Partial<CallSession>) => void;
  /** Removes a finished call from the screen. */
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
  isMinimized: false,
};

/** Only the code of the calls changes this store. Screens read it and may call `reset`. */
export const useCallStore = create<CallState>()((set) => ({
  ...NO_CALL,
  begin: (session) => set({ ...NO_CALL, session, cameraEnabled: session.kind === 'video' }),
  patchSession: (patch) => set(({ session }) => ({ session: session && { ...session, ...patch } })),
  reset: () => set(NO_CALL),
}));

export const isCallSessionOver = (session: CallSession | null): boolean =>
  session?.phase === 'ended' || session?.phase === 'error';

/** The ringing or running call. */
export function liveSession(): CallSession | null {
  const { session } = useCallStore.getState();
  return isCallSessionOver(session) ? null : session;
}

/** Calls the listener when the user places or answers a call on this device. */
export const onCallTaken = (listener: () => void): (() => void) =>
  useCallStore.subscribe(({ session }, before) => {
    if (isTaken(session) && !isTaken(before.session)) listener();
  });

const isTaken = (session: CallSession | null): boolean =>
  session !== null && session.phase !== 'incoming' && !isCallSessionOver(session);

/** The code of the calls themselves. */
export const loadCalls = () => import('./call-controller');
