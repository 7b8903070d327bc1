import { type ComponentType, Suspense } from 'react';
import type { OverlayLayer } from '../platform/back-handlers';
import { LayerContext } from '../ui/hooks/layer-context';
import { ErrorBoundary } from './ErrorBoundary';

interface Overlay<P extends object> {
  /** From `lateDialog()` or `lateExtra()`, so that its code is loaded when it is first shown. */
  Component: ComponentType<P>;
  /** A hook: what the component gets, or nothing while it is not shown. Without it, the component decides itself. */
  useProps?: () => P | false | null;
  /** For what lies over all dialogs of the app; dialogs themselves need none. */
  layer?: OverlayLayer;
}

/** Gives something that lies over the app its place. When it fails, nothing else does. */
export function overlay<P extends object>({ Component, useProps, layer }: Overlay<P>): ComponentType {
  const useShown = useProps ?? (() => ({}) as P);
  return function Placed() {
    const props = useShown();
    return (
      props && (
        <LayerContext value={layer}>
          <ErrorBoundary>
            <Suspense>
              <Component {...props} />
            </Suspense>
          </ErrorBoundary>
        </LayerContext>
      )
    );
  };
}

/** Draws what `overlay()` has given a place, from below to above. */
export const Overlays = ({ parts }: { parts: readonly ComponentType[] }) =>
  parts.map((Part, index) => <Part key={index} />);
