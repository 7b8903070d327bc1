import { APP_BUILD, APP_VERSION } from '../config';
import { isNativeApp } from './app-kind';

export interface AppVersionInfo {
  version: string;
  build: string;
}

/** Version of the running app: in the shell that of the installed package, which may be older than this page. */
export async function getAppVersionInfo(): Promise<AppVersionInfo> {
  if (!isNativeApp()) return { version: APP_VERSION, build: APP_BUILD };
  const { App } = await import('@capacitor/app');
  const { version, build } = await App.getInfo();
  return { version: version.trim(), build: build.trim() };
}

/** The one text by which the app names its version, to people and to the server. */
export function formatVersion(version: string, build?: string): string {
  return build ? `${version} (${build})` : version;
}
