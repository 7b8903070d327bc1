/*
 * Keeps a "back" handler registered from an effect, and removes it when the component unmounts,
 * its layer changes or `enabled` turns false.
 */
import { useContext, useEffect, useEffectEvent, useRef } from 'react';
import { keepBackInside } from '../../core/page-address';
import { type BackLayer, isTopBackHandler, pushBackHandler } from '../../platform/browser/back-handlers';
import { LayerContext } from './layer-context';

/** Lets "back" close something while it is on screen. The returned function tells whether it would close first. */
export function useBackHandler(
  onBack: () => void,
  options: { layer?: BackLayer; enabled?: boolean } = {},
): () => boolean {
  const surroundingLayer = useContext(LayerContext);
  const { layer = surroundingLayer, enabled = true } = options;
  const back = useEffectEvent(onBack);
  const pushed = useRef<(() => void) | null>(null);

  useEffect(() => {
    if (!enabled) return;
    // The same function goes to `pushBackHandler` and to the later check with `isTopBackHandler`.
    // It calls the latest `onBack`, so a new callback alone does not push again.
    const handler = () => back();
    pushed.current = handler;
    const remove = pushBackHandler(handler, { layer });
    keepBackInside();
    return () => {
      remove();
      pushed.current = null;
    };
  }, [layer, enabled]);

  return () => pushed.current !== null && isTopBackHandler(pushed.current);
}
