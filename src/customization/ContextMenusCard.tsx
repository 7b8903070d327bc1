/*
 * Lists the places that have a context menu and unfolds the switches of one of them. Which place
 * is open is kept here and lost when the card goes. What is hidden lives in the block, and each
 * switch sends up a function that changes the latest block.
 */
import { useState } from 'react';
import { CONTEXT_MENU_SCOPES } from '../core/menu-choices';
import type { ContextMenuScope } from '../core/menu-labels';
import type { Customization } from '../core/records/user';
import { cn } from '../ui/cn';
import { Card } from '../ui/controls/Card';
import { Row } from '../ui/controls/Rows';
import { ToggleLine } from '../ui/controls/Toggle';
import { TCIcon } from '../ui/look/TCIcon';
import { type CustomizationChange, switchMenuItems } from './menu-switches';
import styles from './Customization.module.css';

interface ContextMenusCardProps {
  block: Customization;
  onChange: (change: CustomizationChange) => void;
}

/** Chooses the items of each menu. Only one menu's switches are open at a time. */
export function ContextMenusCard({ block, onChange }: ContextMenusCardProps) {
  // Null while all are folded. One value for the whole card means that opening a place folds the
  // one before.
  const [openScope, setOpenScope] = useState<ContextMenuScope | null>(null);

  return (
    <Card>
      <Row icon="menu" tone="green" title="Контекстные меню" note="Команды отдельно для каждого места" />
      {CONTEXT_MENU_SCOPES.map(({ scope, label, description, choices }) => {
        const isOpen = scope === openScope;
        // The block stores what is hidden, not what is shown, so a place without an entry shows
        // everything. A choice can stand for several labels: its switch is on while at least one
        // is visible, and goes off only when all of them are hidden.
        const hidden = block.hiddenContextMenuItems[scope] ?? [];
        return (
          <div key={scope}>
            <button
              type="button"
              aria-expanded={isOpen}
              className={styles.scope}
              onClick={() => setOpenScope(isOpen ? null : scope)}
            >
              <span>
                <b>{label}</b>
                <small>{description}</small>
              </span>
              <TCIcon name="chev-down" size={17} />
            </button>
            {isOpen &&
              choices.map((choice) => (
                <ToggleLine
                  key={choice.id}
                  label={choice.label}
                  on={choice.labels.some((item) => !hidden.includes(item))}
                  onChange={(isOn) => onChange((latest) => switchMenuItems(latest, scope, choice.labels, isOn))}
                  className={cn(styles.scope, styles.command)}
                >
                  <b>{choice.label}</b>
                </ToggleLine>
              ))}
          </div>
        );
      })}
    </Card>
  );
}
