/*
 * Draws a bar of buttons for one message: those that `quickActionsOf` returns, followed by one
 * that opens the menu. They share one click handler, which stops the event, moves the focus to the
 * message and then runs the action. With neither quick actions nor `onContext`, nothing is drawn.
 */
import type { MouseEvent } from 'react';
import type { Message } from '../../core/records/message';
import { type IconName, TCIcon } from '../../ui/look/TCIcon';
import { menuPointAt } from '../../ui/menu/context-menu-position';
import { named } from '../../ui/controls/named';
import styles from './Bubble.module.css';
import type { RowActions } from './row-actions';

/** The quick actions beside a message under the mouse, and a button for the menu. */
export function BubbleActions({ msg, actions }: { msg: Message; actions: RowActions }) {
  const { quickActionsOf, onContext } = actions;
  const quickActions = quickActionsOf?.(msg) ?? [];
  if (quickActions.length === 0 && !onContext) return null;

  const openMenu = (event: MouseEvent) => {
    const { x, y } = menuPointAt(event);
    onContext?.(msg, x, y);
  };
  // The title is also the React key, so the labels of the quick actions must differ from each
  // other and from "Ещё".
  const renderButton = (title: string, icon: IconName, act: (event: MouseEvent) => void) => (
    <button
      key={title}
      type="button"
      {...named(title)}
      className={styles.actionBtn}
      onClick={(event) => {
        event.stopPropagation();
        // A dialog can return the focus to the message, but not to this button.
        event.currentTarget.closest<HTMLElement>('[data-msg-id]')?.focus({ preventScroll: true });
        // Runs after the focus has moved, so a dialog opened here finds the message focused and
        // not the button.
        act(event);
      }}
    >
      <TCIcon name={icon} size={16} />
    </button>
  );
  return (
    <div className={styles.actionPlace}>
      <div className={styles.actionBar}>
        {quickActions.map(({ label, icon, onClick }) => renderButton(label, icon, onClick))}
        {onContext && renderButton('Ещё', 'more', openMenu)}
      </div>
    </div>
  );
}
