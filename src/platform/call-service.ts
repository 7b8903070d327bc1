/** The native half of a call: its service, its screen over the lock, its sound. Only for use inside the shell. */

import type { PluginListenerHandle } from '@capacitor/core';
import { isNativeApp } from './app-kind';
import { loadShellPlugins } from './shell';

/** What the user pressed on the shell's own call screen. */
export interface NativeCallAction {
  callId: string;
  /** "answer", "decline", "end" or "open". */
  action: string;
  /** By which the action is acknowledged. */
  actionId?: string;
  /** Milliseconds; afterwards the action is stale. */
  expiresAt?: number;
}

/** `mediaGranted` covers microphone and camera, `granted` all that a native call needs. */
export async function checkNativeCallPermissions(video: boolean) {
  const { CallService } = await loadCallService();
  return CallService.checkPermissions({ video });
}

export async function requestNativeCallPermissions(video: boolean) {
  const { CallService } = await loadCallService();
  return CallService.requestPermissions({ video });
}

/** Without this service Android silences the call as soon as the app leaves the screen. */
export async function startNativeCallService(call: { callId: string; title: string; isVideo: boolean }) {
  const { CallService } = await loadCallService();
  return CallService.start(call);
}

export async function stopNativeCallService(): Promise<void> {
  const { CallService } = await loadCallService();
  await CallService.stop();
}

/** Lets the app's screen show over the lock screen for as long as the call lasts. */
export async function setNativeCallScreenMode(on: boolean): Promise<void> {
  const { CallService } = await loadCallService();
  await CallService.setScreenMode({ on });
}

/** `supported` is false on phones that do not tell their audio routes. */
export async function getNativeCallAudioDevices() {
  const { CallService } = await loadCallService();
  return CallService.getAudioDevices();
}

/** Switches between loudspeaker and earpiece. */
export async function setNativeCallAudioRoute(speaker: boolean) {
  const { CallService } = await loadCallService();
  return CallService.setSpeaker({ on: speaker });
}

export async function setNativeCallAudioDevice(id: string) {
  const { CallService } = await loadCallService();
  return CallService.setAudioDevice({ id });
}

export async function dismissNativeIncomingCall(callId: string): Promise<void> {
  const { CallService } = await loadCallService();
  await CallService.dismissIncoming({ callId });
}

/** The action that waits from before the page started; without `action` none does. */
export async function getNativePendingCallAction(): Promise<Partial<NativeCallAction>> {
  const { CallService } = await loadCallService();
  return CallService.getPendingAction();
}

/** Tells the shell that the action was carried out, so that it is not delivered again. */
export async function acknowledgeNativeCallAction(actionId: string): Promise<void> {
  const { CallService } = await loadCallService();
  await CallService.acknowledgeAction({ actionId });
}

export async function onNativeCallAction(listener: (action: NativeCallAction) => void): Promise<PluginListenerHandle> {
  const { CallService } = await loadCallService();
  return CallService.addListener('action', listener);
}

async function loadCallService() {
  if (!isNativeApp()) throw new Error('Native calls unavailable');
  return loadShellPlugins();
}
