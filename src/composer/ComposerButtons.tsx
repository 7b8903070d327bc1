import { type MouseEvent, type PointerEvent, type RefObject, useRef, useState } from 'react';
import { COMPOSER_MENU } from '../core/menu-labels';
import { hapticImpact } from '../platform/haptics';
import { ContextMenu } from '../ui/menu/ContextMenu';
import { type MenuPoint, menuPointAbove } from '../ui/menu/context-menu-position';
import { IconBtn } from '../ui/controls/IconBtn';
import { useLongPress } from '../ui/hooks/use-long-press';
import { type ComposerTools, offeredAttachments } from './attachments';
import type { SendOptions } from './sending/outbox';
import styles from './Composer.module.css';

/** The paper clip, and what it offers. */
export function AttachButton({ tools, disabled }: { tools: ComposerTools; disabled: boolean }) {
  const [menuPoint, setMenuPoint] = useState<MenuPoint | null>(null);
  const entries = offeredAttachments(tools);
  if (entries.length === 0) return null;

  const handleClick = ({ currentTarget }: MouseEvent) => {
    const { left, top } = currentTarget.getBoundingClientRect();
    tools.setMode('text');
    setMenuPoint({ x: left, y: top, opensUp: true });
  };
  return (
    <>
      <IconBtn
        icon={menuPoint ? 'close' : 'attach'}
        size={22}
        title="Вложения доступны только при интернете"
        aria-label="Прикрепить"
        disabled={disabled}
        onClick={handleClick}
      />
      {menuPoint && (
        <ContextMenu
          {...menuPoint}
          title="Прикрепить"
          items={entries.map(({ icon, label, run }) => ({ icon, label, onClick: () => run(tools) }))}
          onClose={() => setMenuPoint(null)}
        />
      )}
    </>
  );
}

interface SendButtonProps {
  button: RefObject<HTMLButtonElement | null>;
  disabled: boolean;
  onSend: () => void;
  onOpenMenu: (point: MenuPoint) => void;
}

/** Sends; a long press or a right click asks how. */
export function SendButton({ button, disabled, onSend, onOpenMenu }: SendButtonProps) {
  const isClickTaken = useRef(false);
  const { cancel, handlers } = useLongPress(() => {
    isClickTaken.current = true;
    hapticImpact('medium');
    if (button.current) onOpenMenu(menuPointAbove(button.current));
  });

  const handlePointerDown = (event: PointerEvent) => {
    isClickTaken.current = false;
    handlers.onPointerDown(event);
  };
  const handleClick = () => {
    if (!isClickTaken.current) onSend();
  };
  const handleContextMenu = (event: MouseEvent) => {
    event.preventDefault();
    cancel();
    isClickTaken.current = true;
    onOpenMenu({ x: event.clientX, y: event.clientY });
  };

  return (
    <IconBtn
      {...handlers}
      ref={button}
      icon="send"
      title="Отправить"
      className={styles.send}
      disabled={disabled}
      // The text keeps the focus, and a phone its keyboard.
      onMouseDown={(event) => event.preventDefault()}
      onPointerDown={handlePointerDown}
      onClick={handleClick}
      onContextMenu={handleContextMenu}
    />
  );
}

interface SendMenuProps extends MenuPoint {
  chatName: string;
  onSend: (options: SendOptions) => void;
  onClose: () => void;
}

export function SendMenu({ chatName, onSend, ...place }: SendMenuProps) {
  return (
    <ContextMenu
      {...place}
      title="Как отправить"
      subtitle={chatName}
      customizationScope="composer"
      items={[
        {
          icon: 'mute',
          label: COMPOSER_MENU.silent,
          description: 'Получатель не услышит сигнал',
          onClick: () => onSend({ silent: true }),
        },
      ]}
    />
  );
}
