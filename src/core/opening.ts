/** The one thing that the user still waits for. The rule stands in `user-acts.ts`, which tells this file of every press. */

import { pause } from '../platform/browser/pause';

/** Enough for several requests over a slow line. */
const LIMIT_MS = 8000;

interface Opening {
  end: AbortController;
  /** What was pressed for it. Null if a press on something else does not end it. */
  control: Element | null;
  takesKeys: boolean;
}

let opening: Opening | null = null;
/** Null until the user touches this page. */
let pressed: Element | null = null;
let latestWork: Promise<unknown> | null = null;

/** Whether the user has not touched this page yet. It then opens what brought them here, such as a link. */
export const isPageUntouched = (): boolean => pressed === null;

/** Whether keys are meant for what opens next. */
export const areKeysForOpening = (): boolean => opening?.takesKeys === true;

/** To be called when a press begins. It ends nothing yet: a finger may only scroll. */
export const notePress = (control: Element): void => void (pressed = control);

/** To be called when a press is complete, and before it acts. */
export function noteClick(control: Element): void {
  if (opening?.control && opening.control !== control) endOpening();
  pressed = control;
}

/** To be called for "back", and for a press outside the app, which the page does not see. */
export function endOpening(): void {
  opening?.end.abort();
  // What opens next was not asked for by the last press on this page.
  pressed &&= document.body;
}

/**
 * For parts that must hear of the end; others use `whileAwaited`. Whoever calls this also ends it with `abort()`. Without
 * `takesKeys`, keys still belong to the open chat, and a press on something else does not end the opening.
 */
export function beginOpening({ takesKeys = true } = {}): AbortController {
  const control = takesKeys ? pressed : null;
  if (control && opening?.control === control) return opening.end;
  opening?.end.abort();
  const end = new AbortController();
  end.signal.addEventListener('abort', () => {
    control?.removeAttribute('data-opening');
    opening = null;
  });
  control?.setAttribute('data-opening', '');
  opening = { end, control, takesKeys };
  return end;
}

/**
 * Waits for what a press has asked for, however many requests that takes. Never resolves if the user has gone on meanwhile.
 * After several presses on the same control, the first answer counts, and of the failures only the last one.
 */
export async function whileAwaited<T>(work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const end = beginOpening();
  const answer = work(end.signal);
  latestWork = answer;
  const isOver = await answer.then(
    () => true,
    () => latestWork === answer,
  );
  if (end.signal.aborted || !isOver) return new Promise(() => {});
  end.abort();
  return answer;
}

/** Like `whileAwaited`, but fails soon if the service is silent. */
export const loadForPress = <T>(load: () => Promise<T>): Promise<T> =>
  whileAwaited(() => Promise.race([load(), failLate()]));

async function failLate(): Promise<never> {
  await pause(LIMIT_MS);
  throw new Error('Сервер не ответил вовремя');
}
