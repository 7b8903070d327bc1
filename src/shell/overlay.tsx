import type { ComponentType } from 'react';
import type { OverlayLayer } from '../platform/browser/back-handlers';
import { LayerContext } from '../ui/hooks/layer-context';
import { ErrorBoundary } from '../ui/layers/ErrorBoundary';

interface Overlay<P extends object> {
  /** Created by `lateDialog()` or `lateExtra()`, so that its code loads when it is first shown. */
  Component: ComponentType<P>;
  /** A hook that returns the props, or a falsy value to hide the part. Without it, the component decides itself. */
  useProps?: () => P | false | null;
  /** For parts above all dialogs of the app. Dialogs do not need a layer. */
  layer?: OverlayLayer;
}

/** Prepares a part that covers the app. If the part fails, the others keep working. */
export function overlay<P extends object>({ Component, useProps, layer }: Overlay<P>): ComponentType {
  const useShown = useProps ?? (() => ({}) as P);
  return function Placed() {
    const props = useShown();
    return (
      props && (
        <LayerContext value={layer}>
          <ErrorBoundary>
            <Component {...props} />
          </ErrorBoundary>
        </LayerContext>
      )
    );
  };
}

/** Draws the parts from `overlay()`, from the lowest to the highest. */
export const Overlays = ({ parts }: { parts: readonly ComponentType[] }) =>
  parts.map((Part, index) => <Part key={index} />);
