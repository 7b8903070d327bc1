/** Tells the other members of a chat that the user is writing or recording. */

import { useEffect, useState } from 'react';
import { emitAsUser } from '../core/api/sender';
import { onAppEvent } from '../core/events';
import { getSocket } from '../core/connection/socket';
import { isRecent } from '../core/is-recent';
import { useSettingsStore } from '../core/stores/settings-store';
import { isSwitchOn } from '../core/stores/switches';
import { isNumericId } from '../core/text/ids';
import { keepScreenAwake } from '../platform/browser/keep-awake';

type RecordingStatus = 'recording_voice' | 'recording_round';

const REPEAT_MS = 2500;
const STOP_AFTER_MS = 3000;

export type TypingNotices = ReturnType<typeof createTypingNotices>;

/** The notices of one composer. They end when the composer closes or the user does something else. */
export function useTypingNotices(chatId: string): TypingNotices {
  const [notices] = useState(() => createTypingNotices(chatId));
  useEffect(() => notices.listen(), [notices]);
  return notices;
}

export function createTypingNotices(chatId: string) {
  let isActive = false;
  let startedAt = -Infinity;
  let stopTimer: ReturnType<typeof setTimeout> | undefined;
  let recordingTimer: ReturnType<typeof setInterval> | undefined;
  let isRecording = false;

  const emitTyping = (start: boolean): boolean => emitNotice(chatId, start);

  /** Call this after each change by the user, unless the text is empty. */
  const notifyTyping = () => {
    if (!isActive || !isRecent(startedAt, REPEAT_MS)) startTyping();
    isActive = true;
    clearTimeout(stopTimer);
    stopTimer = setTimeout(endTyping, STOP_AFTER_MS);
  };

  const startTyping = () => {
    if (emitTyping(true)) startedAt = Date.now();
  };

  const endTyping = () => {
    clearTimeout(stopTimer);
    if (isActive) emitTyping(false);
    isActive = false;
    startedAt = -Infinity;
  };

  /** Repeats this notice until the next call. Null ends the notices. */
  const emitRecordingStatus = (status: RecordingStatus | null) => {
    clearInterval(recordingTimer);
    if (!status) {
      emitTyping(false);
      return;
    }
    const repeat = () => emitNotice(chatId, true, status);
    repeat();
    recordingTimer = setInterval(repeat, REPEAT_MS);
  };

  const setRecordingActivity = (active: boolean) => {
    if (active !== isRecording) void keepScreenAwake(active, 'recording');
    isRecording = active;
  };

  /** Ends the notices when the user leaves the page. Returns a function that stops everything. */
  const listen = () => {
    const socket = getSocket();
    const handleConnect = () => isActive && startTyping();
    const handleVisibility = () => document.hidden && endTyping();
    socket.on('connect', handleConnect);
    window.addEventListener('blur', endTyping);
    document.addEventListener('visibilitychange', handleVisibility);
    const stopPauseListener = onAppEvent('chat-app-pause', endTyping);
    return () => {
      socket.off('connect', handleConnect);
      window.removeEventListener('blur', endTyping);
      document.removeEventListener('visibilitychange', handleVisibility);
      stopPauseListener();
      endTyping();
      clearInterval(recordingTimer);
      setRecordingActivity(false);
    };
  };

  return { emitTyping, notifyTyping, endTyping, emitRecordingStatus, setRecordingActivity, listen };
}

/**
 * Returns false when the notice was not sent: without a connection, when the user has switched notices off, or when the
 * chat does not exist on the service yet.
 */
function emitNotice(chatId: string, start: boolean, action?: RecordingStatus): boolean {
  const socket = getSocket();
  const isAllowed = useSettingsStore.getState().settings && isSwitchOn('typingIndicators');
  if (!isAllowed || !socket.connected || !isNumericId(chatId)) return false;
  emitAsUser(start ? 'typing:start' : 'typing:stop', { chatId: Number(chatId), ...(action && { action }) });
  return true;
}
