import { createContext, type MouseEvent, type ReactNode, type SyntheticEvent, useContext, useRef } from 'react';
import { createPortal } from 'react-dom';
import { isByPointer } from '../../core/is-by-pointer';
import { isAboveLock } from '../../platform/browser/back-handlers';
import { LayerContext } from '../hooks/layer-context';
import { useSecondPressShield } from '../second-press';

/** Stops the event only for React components. The window still receives it and knows that the user is active. */
function keepInside(event: SyntheticEvent) {
  event.isPropagationStopped = () => true;
}

/** Whether the layer below is dark in every theme. */
const DarkContext = createContext(false);
const DARK_SCOPE = { 'data-theme': 'dark', 'data-theme-preset': 'system' };

interface LayerProps {
  /** For pictures on a dark background. The layer, and all layers that open from it, are dark in every theme. */
  isDark?: boolean;
  children: ReactNode;
}

/**
 * Renders its content above the whole page, at the end of the document. A press on the content does not reach the
 * component that has opened it. Layers that open from a call or an alert are above it, not below.
 */
export function Layer({ isDark: isDarkItself = false, children }: LayerProps) {
  const isPressed = useRef(false);
  const isDark = useContext(DarkContext) || isDarkItself;
  const layer = useContext(LayerContext);
  useSecondPressShield();

  // After a long press, the finger is released above the new layer. This must not count as a press there.
  const handleClickCapture = (event: MouseEvent) => {
    if (isByPointer(event) && !isPressed.current) event.stopPropagation();
  };

  return createPortal(
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions, jsx-a11y/click-events-have-key-events
    <div
      {...(isDark && DARK_SCOPE)}
      style={{
        ...(layer && { position: 'relative', zIndex: `var(--layer-${layer})` }),
        ...(isDark && { color: 'var(--color-text)' }),
      }}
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
      <DarkContext value={isDark}>{children}</DarkContext>
    </div>,
    document.body,
  );
}
