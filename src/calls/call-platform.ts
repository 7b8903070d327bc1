/**
 * Requests of a call to the device. In the phone shell, the phone manages the call too. In a browser, most of these
 * functions do little.
 */

import { isNativeApp } from '../platform/app-kind';
import {
  acknowledgeNativeCallAction,
  checkNativeCallPermissions,
  dismissNativeIncomingCall,
  getNativeCallAudioDevices,
  getNativePendingCallAction,
  type NativeCallAction,
  onNativeCallAction,
  requestNativeCallPermissions,
  setNativeCallAudioDevice,
  setNativeCallAudioRoute,
  setNativeCallScreenMode,
  startNativeCallService,
  stopNativeCallService,
} from '../platform/phone/call-service';
import { keepScreenAwake } from '../platform/browser/keep-awake';
import { requestPermission } from '../platform/browser/permissions';

/** An audio device that the user can choose. */
export interface CallAudioDevice {
  id: string;
  label: string;
  /**
   * A phone's route changes microphone and loudspeaker together. A browser only lets the user choose the microphone.
   */
  kind: 'route' | 'microphone';
  active: boolean;
}

let lastStep: Promise<unknown> = Promise.resolve();

/** Runs one step after the other, so that the end of a call never comes before its start. */
function queuePlatformCallStep<T>(step: () => Promise<T>): Promise<T> {
  const result = lastStep.then(step);
  lastStep = result.catch(() => {});
  return result;
}

/**
 * Whether the app may use the microphone and, for video, the camera. A browser asks the user only when they are opened.
 */
export async function ensureCallPermissions(isVideo: boolean): Promise<boolean> {
  if (!isNativeApp()) return true;
  const before = await checkNativeCallPermissions(isVideo);
  if (before.granted) return true;
  const after = await requestNativeCallPermissions(isVideo);
  if (after.mediaGranted || after.granted || before.mediaGranted) return true;
  if ((await requestPermission('microphone')) !== 'granted') return false;
  return !isVideo || (await requestPermission('camera')) === 'granted';
}

/** Resolves with whether the phone's loudspeaker is on. */
export const beginPlatformCall = (callId: string, title: string, isVideo: boolean): Promise<boolean> =>
  queuePlatformCallStep(async () => {
    let hasSpeaker = false;
    if (isNativeApp()) {
      const { started, status } = await startNativeCallService({ callId, title, isVideo });
      if (!started) {
        throw new Error('Не удалось подготовить звук звонка. Откройте приложение и повторите вызов.');
      }
      hasSpeaker = status?.speaker === true;
      await setNativeCallScreenMode(true);
    }
    void keepScreenAwake(true, 'call');
    return hasSpeaker;
  });

export const endPlatformCall = (): Promise<void> =>
  queuePlatformCallStep(async () => {
    void keepScreenAwake(false, 'call');
    if (isNativeApp()) await Promise.allSettled([stopNativeCallService(), setNativeCallScreenMode(false)]);
  });

/** Resolves with whether the loudspeaker is on now. */
export const setPlatformSpeaker = (on: boolean): Promise<boolean> =>
  queuePlatformCallStep(async () => {
    if (!isNativeApp()) return on;
    const { applied, speaker } = await setNativeCallAudioRoute(on);
    if (applied) return speaker;
    throw new Error('Этот аудиовыход недоступен. Выберите устройство в разделе «Микрофон».');
  });

export const selectPlatformCallAudioDevice = (routeId: string): Promise<boolean> =>
  queuePlatformCallStep(async () => {
    const { applied, speaker } = await setNativeCallAudioDevice(routeId);
    if (applied) return speaker;
    throw new Error('Не удалось выбрать аудиоустройство. Оно могло быть отключено. Текущий звук сохранён.');
  });

/** The devices that the user can choose: the phone's routes, or else the microphones. */
export async function getPlatformCallAudioDevices(current?: MediaStreamTrack): Promise<CallAudioDevice[]> {
  if (isNativeApp()) {
    const { supported, devices } = await getNativeCallAudioDevices();
    if (supported) return devices.map((device) => ({ ...device, kind: 'route' }));
  }
  const devices = (await navigator.mediaDevices?.enumerateDevices()) ?? [];
  const activeId = current?.getSettings().deviceId || 'default';
  return devices
    .filter(({ kind, deviceId }) => kind === 'audioinput' && deviceId !== '')
    .map(({ deviceId, label }, index) => ({
      id: deviceId,
      label: label || (deviceId === 'default' ? 'Системный микрофон' : `Микрофон ${index + 1}`),
      kind: 'microphone',
      active: deviceId === activeId,
    }));
}

/** The button that the user pressed on the phone's call screen before the page started. */
export async function getPendingCallAction(): Promise<NativeCallAction | null> {
  if (!isNativeApp()) return null;
  const {
    callId = '',
    action,
    ...rest
  } = await getNativePendingCallAction().catch(() => ({}) as Partial<NativeCallAction>);
  return action ? { callId, action, ...rest } : null;
}

export async function acknowledgeCallAction({ actionId }: NativeCallAction): Promise<void> {
  // The phone will send the action again.
  if (isNativeApp() && actionId) await acknowledgeNativeCallAction(actionId).catch(() => {});
}

/** Resolves with a function that stops listening. */
export async function listenNativeCallActions(listener: (action: NativeCallAction) => void): Promise<() => void> {
  if (!isNativeApp()) return () => {};
  const handle = await onNativeCallAction(listener).catch(() => null);
  return () => void handle?.remove();
}

/** Closes the phone's own screen of an incoming call. */
export async function dismissPlatformIncomingCall(callId: string): Promise<void> {
  // The screen also closes when the ringing ends.
  if (isNativeApp()) await dismissNativeIncomingCall(callId).catch(() => {});
}
