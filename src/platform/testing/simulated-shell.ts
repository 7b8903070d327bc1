/**
 * Makes pages of a Playwright context believe that they run inside the phone shell. The phone lives in the test's
 * memory, so its state survives reloads, as on a real phone:
 *
 *   const shell = await simulateShell(context, { platform: 'android' });
 *   shell.phone.permissions.camera = 'denied';
 *   await page.goto('/m');
 *   await shell.pressBack();
 */

import type { BrowserContext } from '@playwright/test';
import type { Emit } from './answers';
import { createFileAnswers } from './file-answers';
import { createOfficialAnswers } from './official-answers';
import { createOwnAnswers } from './own-answers';
import { createPhone, type Phone, type PhonePush } from './phone';
import { installShellBridge, type BridgeAnswer, type BridgeWindow } from './shell-bridge';

interface ShellCall {
  plugin: string;
  method: string;
  options: unknown;
}

type Handler = (options: never) => unknown;

export interface SimulatedShell {
  phone: Phone;
  /** All calls of the page to plugins, oldest first. */
  calls: ShellCall[];
  /** Replaces the phone's answer to one method. The handler may throw. */
  answer(plugin: string, method: string, handler: (options: unknown) => unknown): void;
  /** Sends a plugin's event as soon as the page listens to it. */
  emit: Emit;
  /** Sends a window event, as the shell does for shared content, alerts and picture-in-picture. */
  dispatch(event: string, detail: unknown): Promise<void>;
  pressBack(): Promise<void>;
  openUrl(url: string): Promise<void>;
  /** Sends the app to the background. */
  pause(): Promise<void>;
  resume(): Promise<void>;
  showKeyboard(height: number): Promise<void>;
  hideKeyboard(): Promise<void>;
  setConnected(isConnected: boolean): Promise<void>;
  receivePush(push: PhonePush): Promise<void>;
  tapPush(push: PhonePush): Promise<void>;
}

export async function simulateShell(
  context: BrowserContext,
  { platform = 'android' as 'android' | 'ios' } = {},
): Promise<SimulatedShell> {
  const phone = createPhone();
  const calls: ShellCall[] = [];

  const send: Emit = async (plugin, event, data) => {
    for (const page of context.pages()) {
      await page.evaluate(
        ([name, type, detail]) => (window as unknown as BridgeWindow).simulatedShell.emit(name, type, detail),
        [plugin, event, data] as const,
      );
    }
  };
  const emit: Emit = async (plugin, event, data) => {
    for (const page of context.pages()) {
      await page.waitForFunction(
        ([name, type]) => (window as unknown as BridgeWindow).simulatedShell.hasListener(name, type),
        [plugin, event] as const,
      );
    }
    await send(plugin, event, data);
  };
  const setActive = async (isActive: boolean) => {
    for (const page of context.pages()) {
      await page.evaluate((on) => (window as unknown as BridgeWindow).simulatedShell.setVisible(on), isActive);
    }
    await emit('App', 'appStateChange', { isActive });
  };

  // Events that the phone sends by itself may come after the page has closed, so failures are ignored.
  const report: Emit = (plugin, event, data) => send(plugin, event, data).catch(() => undefined);
  const plugins = {
    ...createOfficialAnswers(phone, report),
    ...createOwnAnswers(phone, report),
    ...createFileAnswers(phone, report),
  } as Record<string, Record<string, Handler>>;

  await context.exposeFunction(
    'callSimulatedShell',
    async (plugin: string, method: string, options: unknown): Promise<BridgeAnswer> => {
      calls.push({ plugin, method, options });
      try {
        return { value: await plugins[plugin]?.[method]?.(options as never) };
      } catch (error) {
        const { message, code } = error as Error & { code?: string };
        return { error: { message, code } };
      }
    },
  );
  await context.addInitScript(installShellBridge, {
    platform,
    methods: Object.fromEntries(Object.entries(plugins).map(([name, methods]) => [name, Object.keys(methods)])),
  });
  await context.route('**/_capacitor_file_/**', (route) => {
    const address = decodeURI(new URL(route.request().url()).pathname).replace('/_capacitor_file_', '');
    const body = phone.files.get(address);
    return route.fulfill(body ? { body } : { status: 404 });
  });

  return {
    phone,
    calls,
    answer(plugin, method, handler) {
      plugins[plugin] = { ...plugins[plugin], [method]: handler };
    },
    emit,
    async dispatch(event, detail) {
      for (const page of context.pages()) {
        await page.evaluate(([type, data]) => void window.dispatchEvent(new CustomEvent(type, { detail: data })), [
          event,
          detail,
        ] as const);
      }
    },
    pressBack: () => emit('App', 'backButton', { canGoBack: false }),
    openUrl: (url) => emit('App', 'appUrlOpen', { url }),
    pause: () => setActive(false),
    resume: () => setActive(true),
    async showKeyboard(keyboardHeight) {
      phone.isKeyboardOpen = true;
      await emit('Keyboard', 'keyboardWillShow', { keyboardHeight });
      await emit('Keyboard', 'keyboardDidShow', { keyboardHeight });
    },
    async hideKeyboard() {
      phone.isKeyboardOpen = false;
      await emit('Keyboard', 'keyboardWillHide');
      await emit('Keyboard', 'keyboardDidHide');
    },
    async setConnected(isConnected) {
      phone.isConnected = isConnected;
      await context.setOffline(!isConnected);
      await emit('Network', 'networkStatusChange', {
        connected: isConnected,
        connectionType: isConnected ? 'wifi' : 'none',
      });
    },
    receivePush: (push) => emit('PushNotifications', 'pushNotificationReceived', push),
    tapPush: (push) =>
      emit('PushNotifications', 'pushNotificationActionPerformed', { actionId: 'tap', notification: push }),
  };
}
