import type { KeyboardEventHandler, MouseEvent } from 'react';
import { hapticImpact } from '../../platform/browser/haptics';
import { IconBtn } from '../../ui/controls/IconBtn';
import { usePageMark } from '../../ui/hooks/use-page-mark';
import type { Sticker } from '../sticker-urls';
import { EmojiGrid } from './EmojiGrid';
import styles from './MessagePicker.module.css';
import { StickerPanel } from './StickerPanel';

type PickerMode = 'emoji' | 'stickers';

interface MessagePickerProps {
  mode: PickerMode;
  onMode: (mode: PickerMode) => void;
  onClose: () => void;
  onInsertEmoji: (emoji: string) => void;
  onKeyDown: KeyboardEventHandler<HTMLElement>;
  onSendSticker: (sticker: Sticker) => void;
  /** The height of the phone's keyboard. The panel takes its place. */
  keyboardHeight: number;
  /** The folder name of the pack to show first. */
  initialStickerPackId?: string;
}

/** Emoji for the text, and stickers, which are sent at once. */
export function MessagePicker({ mode, onMode, onClose, ...props }: MessagePickerProps) {
  usePageMark('picker');
  const hasTouch = matchMedia('(pointer: coarse)').matches;
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- The user presses the buttons inside.
    <div
      data-message-picker
      className={styles.panel}
      style={hasTouch ? { height: touchHeight(props.keyboardHeight) } : undefined}
      onMouseDown={keepFocus}
      onKeyDown={props.onKeyDown}
    >
      {mode === 'stickers' ? (
        <StickerPanel onPick={props.onSendSticker} activePackId={props.initialStickerPackId} />
      ) : (
        <EmojiGrid onPick={props.onInsertEmoji} hideSearch={hasTouch} />
      )}
      <PickerTabBar mode={mode} onMode={onMode} onClose={onClose} />
    </div>
  );
}

const TABS = [
  { mode: 'stickers', label: 'Стикеры' },
  { mode: 'emoji', label: 'Эмодзи' },
] as const;

function PickerTabBar({ mode, onMode, onClose }: Pick<MessagePickerProps, 'mode' | 'onMode' | 'onClose'>) {
  const handleTab = (next: PickerMode) => {
    onMode(next);
    hapticImpact('light');
  };
  return (
    <div className={styles.bar}>
      <div className={styles.tabs}>
        {TABS.map((tab) => (
          <button key={tab.mode} type="button" aria-pressed={tab.mode === mode} onClick={() => handleTab(tab.mode)}>
            {tab.label}
          </button>
        ))}
      </div>
      <IconBtn icon="close-sq" size={22} title="Скрыть" onClick={onClose} />
    </div>
  );
}

/** The height of the keyboard within limits, and some space for the bar below. */
function touchHeight(keyboardHeight: number): number {
  const height = keyboardHeight > 100 ? keyboardHeight : Math.round(window.innerHeight * 0.42);
  return Math.min(500, Math.max(300, height)) + 20;
}

/** Keeps the focus in the composer, unless the user presses a field of the panel. */
function keepFocus(event: MouseEvent): void {
  const isField = event.target instanceof Element && event.target.closest('input');
  if (!isField) event.preventDefault();
}
