import { create } from 'zustand';

interface RealtimeState {
  /** Whether the device has a network. The service may still be out of reach. */
  hasNetwork: boolean;
  /** Whether the socket is connected. */
  connected: boolean;
  /** Whether the last contact with the service succeeded, over HTTP or the socket. */
  serverReachable: boolean;
  lastConnectedAt: number | null;
  lastDisconnectedAt: number | null;
  lastServerOkAt: number | null;
  lastServerErrorAt: number | null;
  /** Chats in which somebody is typing or recording. */
  typingChatIds: ReadonlySet<string>;
  /** The action in each of these chats: "typing", "recording_voice" or "recording_round". */
  typingActions: ReadonlyMap<string, string>;
  connectError: string | null;

  setConnected: (connected: boolean) => void;
  setServerReachable: (reachable: boolean) => void;
  setTyping: (chatId: string, isTyping: boolean, action?: string) => void;
  setConnectError: (message: string | null) => void;
}

export const useRealtimeStore = create<RealtimeState>()((set) => ({
  hasNetwork: navigator.onLine !== false,
  connected: false,
  serverReachable: false,
  lastConnectedAt: null,
  lastDisconnectedAt: null,
  lastServerOkAt: null,
  lastServerErrorAt: null,
  typingChatIds: new Set(),
  typingActions: new Map(),
  connectError: null,

  setConnected: (connected) =>
    set(
      connected
        ? { connected, hasNetwork: true, lastConnectedAt: Date.now() }
        : { connected, lastDisconnectedAt: Date.now() },
    ),

  setServerReachable: (serverReachable) =>
    set(
      serverReachable
        ? { serverReachable, lastServerOkAt: Date.now() }
        : { serverReachable, lastServerErrorAt: Date.now() },
    ),

  setTyping: (chatId, isTyping, action = 'typing') =>
    set((state) => {
      const typingActions = new Map(state.typingActions);
      if (isTyping) typingActions.set(chatId, action);
      else typingActions.delete(chatId);
      return { typingActions, typingChatIds: new Set(typingActions.keys()) };
    }),

  setConnectError: (connectError) => set({ connectError }),
}));

/** Whether the service can report what other people are doing. Assumed to be true until the first contact. */
export const isInTouch = ({ hasNetwork, connected, serverReachable, lastServerErrorAt }: RealtimeState): boolean =>
  hasNetwork && (connected || serverReachable || lastServerErrorAt === null);

/** The person or chat as it may be shown. Without contact to the service, nobody is shown as online. */
export function useKnownPresence<T extends { online?: boolean }>(shown: T): T {
  const isKnown = useRealtimeStore(isInTouch);
  return isKnown || !shown.online ? shown : { ...shown, online: false };
}
