/** Hooks for the screen of a call. */

import { useEffect, useRef, useState } from 'react';
import { messageOf } from '../core/api/api-errors';
import { listCameras } from '../platform/browser/camera';
import { formatCallDuration } from './call-status-text';
import { type CallSession, isCallSessionOver } from './call-store';

/** The duration of the call as a text. Empty before the connection; constant after the end. */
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

/** Whether the device has another camera. */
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
  /** Why the last action has failed. */
  error: string;
  /** Runs one action at a time. Resolves with whether the action has succeeded. */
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
