import { type MouseEvent, type ReactNode, type SyntheticEvent, useContext, useRef } from 'react';
import { createPortal } from 'react-dom';
import { isAboveLock } from '../../platform/back-handlers';
import { LayerContext } from '../hooks/layer-context';

/** Ends only the way through our components: the window still learns that the user is active. */
function keepInside(event: SyntheticEvent) {
  event.isPropagationStopped = () => true;
}

/**
 * Draws its content over the whole page, at the end of the document. A press in there is no press on the row or
 * card whose code opened it. What a call or an alert opens lies over it, not over the app below.
 */
export function Layer({ children }: { children: ReactNode }) {
  const isPressed = useRef(false);
  const layer = useContext(LayerContext);

  // The finger that opened the layer by a long press is lifted over it: that is no press on what appeared there.
  const handleClickCapture = (event: MouseEvent) => {
    const isByPointer = event.detail > 0;
    if (isByPointer && !isPressed.current) event.stopPropagation();
  };

  if (typeof document === 'undefined') return null;
  return createPortal(
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions, jsx-a11y/click-events-have-key-events
    <div
      style={layer && { position: 'relative', zIndex: `var(--layer-${layer})` }}
      data-above-lock={layer && isAboveLock(layer) ? '' : undefined}
      onPointerDownCapture={() => {
        isPressed.current = true;
      }}
      onClickCapture={handleClickCapture}
      onClick={keepInside}
      onDoubleClick={keepInside}
      onContextMenu={keepInside}
      onMouseDown={keepInside}
      onPointerDown={keepInside}
      onPointerUp={keepInside}
      onTouchStart={keepInside}
      onTouchMove={keepInside}
      onTouchEnd={keepInside}
      onWheel={keepInside}
    >
      {children}
    </div>,
    document.body,
  );
}
