import { type MouseEvent, type RefObject, useState } from 'react';
import { isRecent } from '../core/is-recent';
import { spendPress } from '../core/user-acts';
import { hapticImpact } from '../platform/browser/haptics';
import { type MenuPoint, menuPointAbove } from '../ui/menu/context-menu-position';
import { IconBtn } from '../ui/controls/IconBtn';
import { useLongPress } from '../ui/hooks/use-long-press';
import { shieldFromSecondPress } from '../ui/second-press';
import type { ComposerTools } from './attachments';
import { useComposerMode } from './composer-modes';
import { LateComposerPicker, LateVoiceRecorder } from './ComposerModeView';
import { openPicker, type PickerMode, returnToKeyboard } from './use-composer-picker';
import styles from './Composer.module.css';

/** The button that opens the attachment menu. */
export function AttachButton({ tools }: { tools: ComposerTools }) {
  const isOpen = useComposerMode(tools.chat.id) === 'attach';
  const handleClick = () => {
    tools.setError('');
    tools.setMode(isOpen ? 'text' : 'attach');
  };
  return (
    <IconBtn
      icon={isOpen ? 'close' : 'attach'}
      size={22}
      title="Вложения доступны только при интернете"
      aria-label="Прикрепить"
      onClick={handleClick}
    />
  );
}

const PICKERS = {
  emoji: { icon: 'emoji', title: 'Эмодзи' },
  stickers: { icon: 'sticker', title: 'Стикеры' },
} as const;

/** Opens a picker below the text. While the picker is open, the button returns to the keyboard. */
export function PickerButton({ tools, mode }: { tools: ComposerTools; mode: PickerMode }) {
  const isOpen = useComposerMode(tools.chat.id) === mode;
  const { icon, title } = PICKERS[mode];
  return (
    <IconBtn
      icon={isOpen ? 'keyboard' : icon}
      size={22}
      title={isOpen ? 'Показать клавиатуру' : title}
      aria-label={title}
      aria-expanded={isOpen}
      className={styles.picker}
      onMouseDown={keepFocus}
      onPointerEnter={() => void LateComposerPicker.preload()}
      onClick={() => (isOpen ? returnToKeyboard(tools) : openPicker(tools, mode))}
    />
  );
}

/** Chooses how several pictures and videos are shown: side by side or one at a time. */
export function LayoutButton({ isSlider, onChange }: { isSlider: boolean; onChange: (isSlider: boolean) => void }) {
  return (
    <IconBtn
      icon="slider"
      size={22}
      title={isSlider ? 'Показать фото и видео сеткой' : 'Показать фото и видео слайдером'}
      aria-label={isSlider ? 'Отправить медиагруппу сеткой' : 'Отправить медиагруппу слайдером'}
      aria-pressed={isSlider}
      className={isSlider ? styles.pressed : undefined}
      onClick={() => onChange(!isSlider)}
    />
  );
}

interface CommandsButtonProps {
  isLoading: boolean;
  isOpen: boolean;
  onToggle: () => void;
}

export function CommandsButton({ isLoading, isOpen, onToggle }: CommandsButtonProps) {
  return (
    <IconBtn
      icon="menu"
      size={22}
      title={isLoading ? 'Загрузка команд…' : 'Команды бота'}
      aria-expanded={isOpen}
      disabled={isLoading}
      className={isOpen ? styles.pressed : undefined}
      onMouseDown={keepFocus}
      onClick={onToggle}
    />
  );
}

/** When "Отправить" was last pressed. Not kept by a composer, because the first message of a chat replaces it. */
let pressedAt = 0;
const SLOW_PRESS_MS = 1000;

/** Takes the place of "Отправить", so a second press there, even a slow one, must not begin a recording. */
export function VoiceButton({ tools }: { tools: ComposerTools }) {
  const [isAfterPress] = useState(() => isRecent(pressedAt, SLOW_PRESS_MS));
  return (
    <IconBtn
      data-guarded
      icon="mic"
      size={22}
      title="Записать голос"
      className={isAfterPress ? styles.afterPress : undefined}
      onPointerEnter={() => void LateVoiceRecorder.preload()}
      onFocus={() => void LateVoiceRecorder.preload()}
      onClick={() => tools.setMode('voice')}
    />
  );
}

interface SendButtonProps {
  button: RefObject<HTMLButtonElement | null>;
  onSend: () => void;
  onOpenMenu: (point: MenuPoint) => void;
}

/** Sends the message. A long press or a right click offers other ways to send it. */
export function SendButton({ button, onSend, onOpenMenu }: SendButtonProps) {
  const { cancel, handlers } = useLongPress(() => {
    spendPress();
    hapticImpact('medium');
    if (button.current) onOpenMenu(menuPointAbove(button.current));
  });

  const handleClick = () => {
    shieldFromSecondPress();
    pressedAt = Date.now();
    onSend();
  };
  const handleContextMenu = (event: MouseEvent) => {
    event.preventDefault();
    cancel();
    spendPress();
    onOpenMenu({ x: event.clientX, y: event.clientY });
  };

  return (
    <IconBtn
      {...handlers}
      ref={button}
      icon="send"
      title="Отправить"
      className={styles.send}
      onMouseDown={keepFocus}
      onClick={handleClick}
      onContextMenu={handleContextMenu}
    />
  );
}

/** A press on these buttons must not take the focus from the text, or a phone would close its keyboard. */
const keepFocus = (event: MouseEvent) => event.preventDefault();
