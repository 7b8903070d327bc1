import { createContext, type MouseEvent, type ReactNode, type SyntheticEvent, useContext, useRef } from 'react';
import { createPortal } from 'react-dom';
import { isAboveLock } from '../../platform/back-handlers';
import { LayerContext } from '../hooks/layer-context';

/** Ends only the way through our components: the window still learns that the user is active. */
function keepInside(event: SyntheticEvent) {
  event.isPropagationStopped = () => true;
}

/** Whether the surroundings are dark in every theme. */
const DarkContext = createContext(false);
const DARK_SCOPE = { 'data-theme': 'dark', 'data-theme-preset': 'system' };

interface LayerProps {
  /** For pictures on a dark ground: the layer, and whatever opens from it, is dark in every theme. */
  isDark?: boolean;
  children: ReactNode;
}

/**
 * Draws its content over the whole page, at the end of the document. A press in there is no press on the row or
 * card whose code opened it. What a call or an alert opens lies over it, not over the app below.
 */
export function Layer({ isDark: isDarkItself = false, children }: LayerProps) {
  const isPressed = useRef(false);
  const isDark = useContext(DarkContext) || isDarkItself;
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
