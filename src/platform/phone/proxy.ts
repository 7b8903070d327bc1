/** The proxy for the app's traffic in the shell. A page cannot choose a proxy in a browser. */

import { isNativeApp } from '../app-kind';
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

/** Returns whether the app's traffic now goes through the proxy. */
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

/** Tries to reach a host through the proxy. Other traffic does not use it. */
export async function testNativeProxy(test: ProxyTest): Promise<{ reachable: boolean }> {
  if (!isNativeApp()) return { reachable: false };
  const { AppProxy } = await loadShellPlugins();
  return AppProxy.test(test);
}
