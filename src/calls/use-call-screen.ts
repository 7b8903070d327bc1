/** What the screen of a call needs to know and to do besides the call itself. */

import { useEffect, useRef, useState } from 'react';
import { messageOf } from '../core/api/api-errors';
import { listCameras } from '../platform/camera';
import { formatCallDuration } from './call-status-text';
import { type CallSession, isCallSessionOver } from './call-store';

/** How long the call has lasted, as text; empty before it connects. It stands still once the call is over. */
export function useCallDuration(session: CallSession): string {
  const { connectedAt } = session;
  const isOver = isCallSessionOver(session);
  const [seconds, setSeconds] = useState(0);

  useEffect(() => {
    if (connectedAt === null || isOver) return;
    const count = () => setSeconds(Math.max(0, Math.floor((Date.now() - connectedAt) / 1000)));
    count();
    const timer = setInterval(count, 1000);
    return () => clearInterval(timer);
  }, [connectedAt, isOver]);

  return connectedAt === null ? '' : formatCallDuration(seconds);
}

/** Whether there is another camera to turn to. */
export function useHasSeveralCameras(localStream: MediaStream | null): boolean {
  const hasVideo = (localStream?.getVideoTracks().length ?? 0) > 0;
  const [count, setCount] = useState(0);

  useEffect(() => {
    const devices = navigator.mediaDevices;
    if (!hasVideo || !devices) return;
    let isStopped = false;
    const look = async () => {
      const cameras = await listCameras().catch(() => []);
      if (!isStopped) setCount(cameras.length);
    };
    void look();
    devices.addEventListener('devicechange', look);
    return () => {
      isStopped = true;
      devices.removeEventListener('devicechange', look);
    };
  }, [hasVideo]);

  return hasVideo && count > 1;
}

export interface CallAction {
  isBusy: boolean;
  /** Why the last press came to nothing. */
  error: string;
  /** Does one thing at a time, and resolves with whether it worked. */
  run: (action: () => Promise<void>) => Promise<boolean>;
}

export function useCallAction(): CallAction {
  const isRunning = useRef(false);
  const [state, setState] = useState({ isBusy: false, error: '' });

  const run = async (action: () => Promise<void>) => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setState({ isBusy: true, error: '' });
    try {
      await action();
      setState({ isBusy: false, error: '' });
      return true;
    } catch (error) {
      setState({ isBusy: false, error: messageOf(error, 'Не удалось выполнить действие. Попробуйте ещё раз.') });
      return false;
    } finally {
      isRunning.current = false;
    }
  };
  return { ...state, run };
}
