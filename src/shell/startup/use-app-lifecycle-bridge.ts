/*
 * Connects the platform's pause, resume and online callbacks to the app's active flag, its events
 * and the socket. Resume and online both end in the same delayed reconnection. The hook sets this
 * up once per mount, and its cleanup also cancels a reconnection that is still waiting.
 */
import { useEffect } from 'react';
import { setupAppLifecycle } from '../../auth/app-lifecycle';
import { syncTokenFromCookie } from '../../core/account/auth-token';
import { emitAppEvent } from '../../core/events';
import { setAppActive } from '../../core/connection/foreground';
import { connectSocket, getSocket, isSocketConnected } from '../../core/connection/socket';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isNativeApp } from '../../platform/app-kind';

const RECONNECT_AFTER_MS = 1000;

/** Tells the rest of the app when the app goes to the background, returns, or gets a network again. */
export function useAppLifecycleBridge(): void {
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Restarts the wait on each call, so a resume and an online report within a second lead to one
    // connection. The sign-in is checked when the timer fires, not when it is set.
    const reconnectSoon = () => {
      clearTimeout(timer);
      timer = setTimeout(() => getSignedInUserId() && connectSocket(), RECONNECT_AFTER_MS);
    };

    const stop = setupAppLifecycle({
      onPause: () => {
        setAppActive(false);
        if (isSocketConnected()) getSocket().emit('presence:inactive');
        emitAppEvent('chat-app-pause');
      },
      onResume: () => {
        setAppActive(true);
        emitAppEvent('chat-app-resume');
        if (isNativeApp()) syncTokenFromCookie();
        reconnectSoon();
      },
      onOnline: () => {
        emitAppEvent('chat-app-online');
        reconnectSoon();
      },
    });
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, []);
}
