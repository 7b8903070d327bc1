import type { ReactNode, SyntheticEvent } from 'react';
import { createPortal } from 'react-dom';

const keepInside = (event: SyntheticEvent) => event.stopPropagation();

/**
 * Draws its content over the whole page, at the end of the document. A press in there is no press on the row or
 * card whose code opened it.
 */
export function Layer({ children }: { children: ReactNode }) {
  if (typeof document === 'undefined') return null;
  return createPortal(
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions, jsx-a11y/click-events-have-key-events
    <div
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
