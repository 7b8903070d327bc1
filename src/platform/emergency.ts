/** The native half of emergency alerts: what the shell itself shows and sounds for them. */

import { isNativeApp } from './app-kind';
import { loadShellPlugins } from './shell';

/** Tells the shell that the page shows the alert, so that it does not show it as well. */
export async function acknowledgeNativeEmergencyAlertShown(id: string): Promise<void> {
  if (!isNativeApp()) return;
  const { EmergencyAlerts } = await loadShellPlugins();
  await EmergencyAlerts.acknowledgeShown({ id });
}

/** Sounds the shell's siren, unless it is no longer wanted when the shell can be asked. */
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

/** Withdraws whatever the shell shows for the alert. Nobody waits for it, so it never fails. */
export async function dismissNativeEmergencyAlert(id: string): Promise<void> {
  if (!isNativeApp()) return;
  try {
    const { EmergencyAlerts } = await loadShellPlugins();
    await EmergencyAlerts.dismiss({ id });
  } catch (error) {
    console.warn('[emergency] the native alert stays', error);
  }
}
