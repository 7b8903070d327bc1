/*
 * Shows one sticker as a button that is picked by a press and, on touch screens, previewed by a
 * long press. The cell keeps no state: the parent decides whether the sticker is lost, and learns
 * from onResult whether the picture was shown.
 */
import type { MouseEvent, PointerEvent } from 'react';
import { spendPress } from '../../core/user-acts';
import { useLongPress } from '../../ui/hooks/use-long-press';
import type { Sticker } from '../sticker-urls';
import { StickerMedia } from '../StickerMedia';

const HOLD_MS = 420;
const PREVIEW_END_MS = 90;

interface StickerCellProps {
  sticker: Sticker;
  /**
   * Disables the button but leaves the picture in place, so that a later success can still be
   * reported.
   */
  isLost: boolean;
  onPick: (sticker: Sticker) => void;
  onPreview?: (sticker: Sticker | null) => void;
  onResult: (url: string, isShown: boolean) => void;
}

export function StickerCell({ sticker, isLost, onPick, onPreview, onResult }: StickerCellProps) {
  const { handlers } = useLongPress(() => {
    spendPress();
    onPreview?.(sticker);
  }, HOLD_MS);

  const handlePointerDown = (event: PointerEvent) => {
    // Only a touch starts the long press, and only when the parent offers a preview.
    if (onPreview && event.pointerType === 'touch') handlers.onPointerDown(event);
  };
  const handlePointerEnd = () => {
    handlers.onPointerUp();
    // Also runs after a short tap or a cancelled press, so onPreview has to accept null with no
    // preview open.
    setTimeout(() => onPreview?.(null), PREVIEW_END_MS);
  };
  // A phone would open its own menu after a long press on a picture.
  const handleContextMenu = (event: MouseEvent) => event.preventDefault();

  return (
    <button
      type="button"
      title={isLost ? 'Стикер недоступен' : undefined}
      aria-label={sticker.phrases[0] ?? 'Стикер'}
      disabled={isLost}
      onPointerDown={handlePointerDown}
      onPointerMove={handlers.onPointerMove}
      onPointerUp={handlePointerEnd}
      onPointerCancel={handlePointerEnd}
      onContextMenu={handleContextMenu}
      onClick={() => onPick(sticker)}
    >
      <StickerMedia url={sticker.url} onResult={(isShown) => onResult(sticker.url, isShown)} />
    </button>
  );
}
