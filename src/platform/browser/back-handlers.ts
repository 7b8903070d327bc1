import { emitAppEvent } from '../../core/events';
import { isNativeApp } from '../app-kind';
import { listenToShell } from '../phone/shell';

type BackHandler = () => void;

/**
 * From the lowest to the highest layer: open parts of a pane, dialogs and menus, calls, the lock, and everything that
 * the lock must not hide. From calls on, each layer has its `--layer-…` in the tokens.
 */
const LAYERS = ['pane', 'app', 'call', 'lock', 'update', 'screens', 'emergency', 'banner'] as const;
export type BackLayer = (typeof LAYERS)[number];
/** The layers above all dialogs of the app. */
export type OverlayLayer = Exclude<BackLayer, 'pane' | 'app'>;

/** Whether the layer can be seen and used while the app is locked. */
export const isAboveLock = (layer: BackLayer): boolean => LAYERS.indexOf(layer) > LAYERS.indexOf('lock');

interface Entry {
  handler: BackHandler;
  level: number;
}

const stack: Entry[] = [];

/**
 * Lets "back" close something that was just opened. Returns a function that removes the handler. Handlers of higher
 * layers come first, even if they are older.
 */
export function pushBackHandler(handler: BackHandler, { layer = 'app' }: { layer?: BackLayer } = {}): () => void {
  const entry = { handler, level: LAYERS.indexOf(layer) };
  stack.splice(stack.findLastIndex(({ level }) => level <= entry.level) + 1, 0, entry);
  return () => {
    const index = stack.indexOf(entry);
    if (index >= 0) stack.splice(index, 1);
  };
}

/** Runs the newest handler of the highest layer. Returns false if there is none. */
export function runTopBackHandler(): boolean {
  const top = stack.at(-1);
  top?.handler();
  return top !== undefined;
}

export function isTopBackHandler(handler: BackHandler): boolean {
  return stack.at(-1)?.handler === handler;
}

/** Whether "back" would first close something above the panes. */
export function hasBackHandler(): boolean {
  return stack.some(({ level }) => level > 0);
}

/**
 * Sends "chat-back" for each press of the phone's back button. If no listener uses the press, the app is minimized.
 * Resolves with a function that stops this.
 */
export async function registerBackButton(): Promise<() => void> {
  if (!isNativeApp()) return () => {};
  const { App } = await import('@capacitor/app');
  return listenToShell(() =>
    App.addListener('backButton', () => {
      const isUnused = emitAppEvent('chat-back');
      if (isUnused) void App.minimizeApp();
    }),
  );
}
