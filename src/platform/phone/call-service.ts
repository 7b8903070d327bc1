/** The phone's part of a call: its service, its screen over the lock and its sound. For use in the shell only. */

import type { PluginListenerHandle } from '@capacitor/core';
import { isNativeApp } from '../app-kind';
import { loadShellPlugins } from './shell';

/** The button that the user pressed on the shell's own call screen. */
export interface NativeCallAction {
  callId: string;
  /** "answer", "decline", "end" or "open". */
  action: string;
  /** The id for acknowledging the action. */
  actionId?: string;
  /** The account of this phone that is called. Not every shell knows it. */
  recipientUserId?: string;
  /** In milliseconds. After this time, the action must be ignored. */
  expiresAt?: number;
}

/** `mediaGranted` covers microphone and camera, `granted` everything that a native call needs. */
export async function checkNativeCallPermissions(video: boolean) {
  const { CallService } = await loadCallService();
  return CallService.checkPermissions({ video });
}

export async function requestNativeCallPermissions(video: boolean) {
  const { CallService } = await loadCallService();
  return CallService.requestPermissions({ video });
}

/** Without this service, Android mutes the call when the app leaves the screen. */
export async function startNativeCallService(call: { callId: string; title: string; isVideo: boolean }) {
  const { CallService } = await loadCallService();
  return CallService.start(call);
}

export async function stopNativeCallService(): Promise<void> {
  const { CallService } = await loadCallService();
  await CallService.stop();
}

/** Shows the app over the lock screen during the call. */
export async function setNativeCallScreenMode(on: boolean): Promise<void> {
  const { CallService } = await loadCallService();
  await CallService.setScreenMode({ on });
}

/** `supported` is false on phones that do not report their audio devices. */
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

/** An action from before the page started. Without `action`, there is none. */
export async function getNativePendingCallAction(): Promise<Partial<NativeCallAction>> {
  const { CallService } = await loadCallService();
  return CallService.getPendingAction();
}

/** Tells the shell that the action is done, so that the shell does not send it again. */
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
