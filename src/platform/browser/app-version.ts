import { APP_BUILD, APP_VERSION } from '../../config';
import { isNativeApp } from '../app-kind';

export interface AppVersionInfo {
  version: string;
  build: string;
}

/** The version of the running app. In the shell, this is the installed package, which may be older than the page. */
export async function getAppVersionInfo(): Promise<AppVersionInfo> {
  if (!isNativeApp()) return { version: APP_VERSION, build: APP_BUILD };
  const { App } = await import('@capacitor/app');
  const { version, build } = await App.getInfo();
  return { version: version.trim(), build: build.trim() };
}

/** The version as text, for users and for the service. */
export function formatVersion(version: string, build?: string): string {
  return build ? `${version} (${build})` : version;
}
