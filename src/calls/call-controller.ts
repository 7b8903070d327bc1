/** The calls of the signed-in person, as screens use them. `useCallStore` tells what is going on. */

import { isSocketConnected } from '../core/connection/socket';
import { addSocketHandlers } from '../core/realtime/realtime-sync';
import { onSignOut } from '../core/session';
import { acceptCall, type CallRequest, declineCall, endCall, startCall } from './call-actions';
import { selectAudioDevice, toggleCamera, toggleMicrophone, toggleSpeaker } from './call-devices';
import { getPendingCallAction, listenNativeCallActions } from './call-platform';
import { onSocketConnect, onSocketDisconnect } from './call-resume';
import { CALL_SERVER_EVENTS } from './call-server-events';
import { liveSession, useCallStore } from './call-store';
import { forgetIncomingCalls, onNativeAction } from './incoming-calls';
import { switchCamera } from './switch-camera';

let isBound = false;

export const callController = {
  bind,
  startCall: async (request: CallRequest): Promise<void> => {
    // Nobody would hear the answer.
    if (!isBound) throw new Error('Нет соединения с сервером звонков.');
    return startCall(request);
  },
  acceptCall,
  declineCall,
  endCall,
  toggleMicrophone,
  toggleCamera,
  toggleSpeaker,
  selectAudioDevice,
  switchCamera,
  /** Whether the browser waits for a press before it plays the other side. */
  markAudioPlaybackBlocked: (audioPlaybackBlocked: boolean): void => useCallStore.setState({ audioPlaybackBlocked }),
};

/** Hears of calls for the signed-in person. The returned function stops it, and hangs up. */
function bind(): () => void {
  if (isBound) return () => {};
  isBound = true;
  const stops = [
    addSocketHandlers({
      ...CALL_SERVER_EVENTS,
      connect: () => void onSocketConnect(),
      disconnect: onSocketDisconnect,
    }),
    // While the socket still works: the other side shall not have to wait.
    onSignOut(endCall),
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

/** A page that goes takes its call along; one that still rings will ring again in the next. */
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
