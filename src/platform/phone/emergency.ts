/** The phone's part of emergency alerts: the shell's own screen and siren. */

import { isNativeApp } from '../app-kind';
import { loadShellPlugins } from './shell';

/** Tells the shell that the page shows the alert, so that the shell does not show it too. */
export async function acknowledgeNativeEmergencyAlertShown(id: string): Promise<void> {
  if (!isNativeApp()) return;
  const { EmergencyAlerts } = await loadShellPlugins();
  await EmergencyAlerts.acknowledgeShown({ id });
}

/** Starts the shell's siren, unless it is no longer wanted after the plugin has loaded. */
export async function startNativeEmergencySiren(alert: object, isWanted: () => boolean): Promise<void> {
  if (!isNativeApp()) return;
  const { EmergencyAlerts } = await loadShellPlugins();
  if (isWanted()) await EmergencyAlerts.startSiren({ alert });
}

export async function silenceNativeEmergencySiren(id: string): Promise<void> {
  if (!isNativeApp()) return;
  const { EmergencyAlerts } = await loadShellPlugins();
  await EmergencyAlerts.silenceSiren({ id });
}

/** Removes the alert from the shell. Never fails, because no caller waits for it. */
export async function dismissNativeEmergencyAlert(id: string): Promise<void> {
  if (!isNativeApp()) return;
  try {
    const { EmergencyAlerts } = await loadShellPlugins();
    await EmergencyAlerts.dismiss({ id });
  } catch (error) {
    console.warn('[emergency] the native alert stays', error);
  }
}
