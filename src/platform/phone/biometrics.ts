import { isNativeApp } from '../app-kind';
import { loadShellPlugins } from './shell';

/** Whether the phone can recognise its user by finger or face. */
export async function isNativeBiometricAvailable(): Promise<boolean> {
  if (!isNativeApp()) return false;
  const { Biometrics } = await loadShellPlugins();
  return (await Biometrics.isAvailable()).available;
}

/** Asks for finger or face. Returns true only if the user was recognised. */
export async function authenticateNativeBiometric(reason: string): Promise<boolean> {
  if (!isNativeApp()) return false;
  const { Biometrics } = await loadShellPlugins();
  return (await Biometrics.authenticate({ reason })).recognised === true;
}
