import { emitAppEvent } from '../core/events';
import { isNativeApp } from './app-kind';
import { listenToShell } from './shell';

type BackHandler = () => void;

/**
 * From below to above: what is open inside a pane, dialogs and menus over the app, calls, the lock, and what even that
 * must not hide. From calls on, each has its `--layer-…` in the tokens.
 */
const LAYERS = ['pane', 'app', 'call', 'lock', 'update', 'screens', 'emergency', 'banner'] as const;
export type BackLayer = (typeof LAYERS)[number];
/** The layers of what is drawn over all dialogs of the app. */
export type OverlayLayer = Exclude<BackLayer, 'pane' | 'app'>;

/** What lies there can be seen and used while the app is locked. */
export const isAboveLock = (layer: BackLayer): boolean => LAYERS.indexOf(layer) > LAYERS.indexOf('lock');

interface Entry {
  handler: BackHandler;
  level: number;
}

const stack: Entry[] = [];

/**
 * Lets "back" close what was just opened; returns the function that takes the handler out again. What opens later in a
 * lower layer does not get in front.
 */
export function pushBackHandler(handler: BackHandler, { layer = 'app' }: { layer?: BackLayer } = {}): () => void {
  const entry = { handler, level: LAYERS.indexOf(layer) };
  stack.splice(stack.findLastIndex(({ level }) => level <= entry.level) + 1, 0, entry);
  return () => {
    const index = stack.indexOf(entry);
    if (index >= 0) stack.splice(index, 1);
  };
}

/** Runs the newest handler; false when nothing is open that "back" could close. */
export function runTopBackHandler(): boolean {
  const top = stack.at(-1);
  top?.handler();
  return top !== undefined;
}

export function isTopBackHandler(handler: BackHandler): boolean {
  return stack.at(-1)?.handler === handler;
}

/** Whether anything lies over the panes that "back" would close first. */
export function hasBackHandler(): boolean {
  return stack.some(({ level }) => level > 0);
}

/**
 * Sends every press of the phone's back button as "chat-back". A press that nobody uses leaves the app, as people
 * expect of the first screen. Resolves with the function that stops it.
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
