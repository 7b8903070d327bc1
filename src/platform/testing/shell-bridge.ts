/** Creates the shell's bridge on the window before the page's first script runs, for tests in a browser. */

interface BridgeOptions {
  platform: 'android' | 'ios';
  /** The methods of each plugin that the shell supports. */
  methods: Record<string, string[]>;
}

/**
 * Failures cross to the page as plain data; `call` turns them back into a thrown error with its
 * code.
 */
export type BridgeAnswer = { value: unknown } | { error: { message: string; code?: string } };

/** The functions that the test calls on the bridge. */
interface BridgeRemote {
  hasListener(plugin: string, event: string): boolean;
  emit(plugin: string, event: string, data: unknown): void;
  setVisible(isVisible: boolean): void;
}

export interface BridgeWindow {
  /** Provided by the test: passes a call to the simulated shell. */
  callSimulatedShell(plugin: string, method: string, options: unknown): Promise<BridgeAnswer>;
  simulatedShell: BridgeRemote;
}

/** Runs in the page, so it can use nothing from outside its body. */
export function installShellBridge({ platform, methods }: BridgeOptions): void {
  type Listener = { plugin: string; event: string; callback: (data: unknown) => void };
  const listeners = new Map<string, Listener>();
  let callbackCount = 0;
  let visibility: DocumentVisibilityState = 'visible';

  const call = async (plugin: string, method: string, options: unknown) => {
    const answer = await (window as unknown as BridgeWindow).callSimulatedShell(plugin, method, options);
    if ('error' in answer) throw Object.assign(new Error(answer.error.message), { code: answer.error.code });
    return answer.value;
  };

  // Capacitor reads the headers to learn which methods the shell has. Those with the type
  // "promise" go through `nativePromise`, the two listener methods through `nativeCallback`.
  const shell = {
    PluginHeaders: Object.entries(methods).map(([name, names]) => ({
      name,
      methods: [
        ...names.map((method) => ({ name: method, rtype: 'promise' })),
        { name: 'addListener' },
        { name: 'removeListener' },
      ],
    })),
    nativePromise: call,
    nativeCallback(
      plugin: string,
      method: string,
      options: { eventName: string; callbackId: string },
      callback: never,
    ) {
      if (method === 'removeListener') {
        listeners.delete(options.callbackId);
        return '';
      }
      // The count only grows, so the id of a removed listener is not given to another one.
      callbackCount += 1;
      const id = String(callbackCount);
      listeners.set(id, { plugin, event: options.eventName, callback });
      return id;
    },
    convertFileSrc: (path: string) => path.replace(/^(?:file:\/\/)?(?=\/)/, `${location.origin}/_capacitor_file_`),
  };

  const remote: BridgeRemote = {
    hasListener: (plugin, event) =>
      [...listeners.values()].some((listener) => listener.plugin === plugin && listener.event === event),
    emit(plugin, event, data) {
      // Collects the listeners first, so a callback that adds or removes one does not change this
      // round.
      const heard = [...listeners.values()].filter(
        (listener) => listener.plugin === plugin && listener.event === event,
      );
      for (const { callback } of heard) callback(data);
    },
    setVisible(isVisible) {
      // Must come before the event, because its listeners read the new state through the getters
      // below.
      visibility = isVisible ? 'visible' : 'hidden';
      document.dispatchEvent(new Event('visibilitychange'));
    },
  };

  Object.defineProperty(document, 'visibilityState', { get: () => visibility });
  Object.defineProperty(document, 'hidden', { get: () => visibility === 'hidden' });
  Object.assign(window, { Capacitor: shell, simulatedShell: remote });
  // Capacitor tells the platform by these objects: `androidBridge` means Android, the `bridge`
  // message handler means iOS. They must exist before its script runs.
  if (platform === 'android') Object.assign(window, { androidBridge: {} });
  else Object.assign(window, { webkit: { messageHandlers: { bridge: {} } } });
}
