/*
 * Shows one emoji as a button and hands its unified code, not the character, to onPick. Because of
 * memo it renders again only when a prop changes, so callers should pass a stable onPick.
 */
import { memo } from 'react';
import { EmojiImage } from '../../ui/look/EmojiImage';
import { unifiedToNative } from '../../ui/look/EmojiPicture';

interface EmojiButtonProps {
  unified: string;
  /** The name of the emoji. Without one, the emoji itself is used. */
  title?: string;
  onPick: (unified: string) => void;
  eager?: boolean;
}

export const EmojiButton = memo(function EmojiButton({ unified, title, onPick, eager }: EmojiButtonProps) {
  const emoji = unifiedToNative(unified);
  return (
    <button type="button" title={title ?? emoji} onClick={() => onPick(unified)}>
      <EmojiImage unified={unified} alt={emoji} eager={eager} />
    </button>
  );
});
