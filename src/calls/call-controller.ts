/** The functions for calls that screens use. The state is in `useCallStore`. */

import { isSocketConnected } from '../core/connection/socket';
import { onAppEvent } from '../core/events';
import { addSocketHandlers } from '../core/realtime/realtime-sync';
import { onSignOut } from '../core/session';
import { pause } from '../platform/browser/pause';
import { acceptCall, type CallRequest, declineCall, endCall, placeCall } from './call-actions';
import { selectAudioDevice, toggleMicrophone, toggleSpeaker } from './call-devices';
import { getPendingCallAction, listenNativeCallActions } from './call-platform';
import { onSocketConnect, onSocketDisconnect } from './call-resume';
import { CALL_SERVER_EVENTS } from './call-server-events';
import { liveSession, useCallStore } from './call-store';
import { forgetIncomingCalls, lookBehindCalls, onNativeAction } from './incoming-calls';
import { switchCamera, toggleCamera } from './switch-camera';

/** How long a call waits until the page has loaded what receives its answer. */
const LOADING_LIMIT_MS = 10_000;

let isBound = false;
/** Lets the calls go on that were begun earlier. */
const waiting = new Set<() => void>();

export const callController = {
  bind,
  startCall: async (request: CallRequest): Promise<void> => {
    // Without the socket handlers, the answer would be lost. They come a moment after the buttons of a new page.
    if (!isBound) await Promise.race([new Promise<void>((goOn) => waiting.add(goOn)), pause(LOADING_LIMIT_MS)]);
    if (!isBound) throw new Error('Нет соединения с сервером звонков.');
    return placeCall(request);
  },
  acceptCall,
  declineCall,
  endCall,
  toggleMicrophone,
  toggleCamera,
  toggleSpeaker,
  selectAudioDevice,
  switchCamera,
  /** Notes whether the browser needs a press before it plays the other person's sound. */
  markAudioPlaybackBlocked: (audioPlaybackBlocked: boolean): void => useCallStore.setState({ audioPlaybackBlocked }),
};

/** Starts to receive the signed-in user's calls. The returned function stops this and hangs up. */
function bind(): () => void {
  if (isBound) return () => {};
  isBound = true;
  for (const goOn of waiting) goOn();
  waiting.clear();
  const stops = [
    addSocketHandlers({
      ...CALL_SERVER_EVENTS,
      connect: () => void onSocketConnect(),
      disconnect: onSocketDisconnect,
    }),
    // This must happen while the socket still works. Otherwise the other person would have to wait.
    onSignOut(endCall),
    onAppEvent('chat-page-over', endCall),
    lookBehindCalls(),
    listenToPage(),
    listenToPhone(),
  ];
  if (isSocketConnected()) void onSocketConnect();
  return () => {
    isBound = false;
    for (const stop of stops) stop();
    forgetIncomingCalls();
    endCall();
  };
}

/** A running call ends with its page. A ringing call will ring again in the next page. */
function listenToPage(): () => void {
  const handlePageHide = () => {
    if (liveSession()?.phase !== 'incoming') endCall();
  };
  window.addEventListener('pagehide', handlePageHide);
  return () => window.removeEventListener('pagehide', handlePageHide);
}

function listenToPhone(): () => void {
  let isListening = true;
  const take: typeof onNativeAction = (action) => {
    if (isListening) onNativeAction(action);
  };
  const listening = listenNativeCallActions(take);
  void getPendingCallAction().then((action) => action && take(action));
  return () => {
    isListening = false;
    void listening.then((stop) => stop());
  };
}
