/** The proxy through which the shell sends the app's traffic. A browser cannot choose one for a page. */

import { isNativeApp } from './app-kind';
import { loadShellPlugins } from './shell';

export interface NativeProxy {
  type: 'socks5';
  host: string;
  port: number;
  username?: string;
  password?: string;
}

export interface ProxyTest extends NativeProxy {
  testHost: string;
  testPort: number;
}

/** Whether the app's traffic now goes through the proxy. */
export async function setNativeProxy(proxy: NativeProxy): Promise<boolean> {
  if (!isNativeApp()) return false;
  const { AppProxy } = await loadShellPlugins();
  return (await AppProxy.set(proxy)).applied;
}

export async function clearNativeProxy(): Promise<void> {
  if (!isNativeApp()) return;
  const { AppProxy } = await loadShellPlugins();
  await AppProxy.clear();
}

/** Tries to reach a host through the proxy without using it for anything else. */
export async function testNativeProxy(test: ProxyTest): Promise<{ reachable: boolean }> {
  if (!isNativeApp()) return { reachable: false };
  const { AppProxy } = await loadShellPlugins();
  return AppProxy.test(test);
}
