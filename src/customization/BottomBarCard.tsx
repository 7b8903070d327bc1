/*
 * Shows which buttons the bottom bar has and lets users switch the optional ones. The card keeps
 * no state of its own: the switches are drawn from the given block, and each change goes up as a
 * function. The new look arrives with the next block.
 */
import { withEntry } from '../core/list-edits';
import type { Customization } from '../core/records/user';
import { BOTTOM_TAB_CANDIDATES } from '../core/sections';
import { Card } from '../ui/controls/Card';
import { Row, SwitchRow } from '../ui/controls/Rows';
import type { IconName } from '../ui/look/TCIcon';
import type { CustomizationChange } from './menu-switches';

/**
 * Includes the two fixed buttons, so three places are left to choose.
 */
const MOST_BUTTONS = 5;
/** "Чаты" and "Меню" cannot be removed, because without them users could not find their way back. */
const FIXED_BUTTONS = [
  { icon: 'chats', label: 'Чаты' },
  { icon: 'grid', label: 'Меню' },
] as const;

interface BottomBarCardProps {
  block: Customization;
  isSaving: boolean;
  onChange: (change: CustomizationChange) => void;
}

/** The buttons at the bottom of a phone. */
export function BottomBarCard({ block, isSaving, onChange }: BottomBarCardProps) {
  const { bottomTabs } = block;
  const count = bottomTabs.length + FIXED_BUTTONS.length;
  // A stored list may already be longer than allowed, so more than five also counts as full.
  const isFull = count >= MOST_BUTTONS;

  // Works on the latest block and not on the one drawn here, so that quick changes do not undo
  // each other.
  const handleChange = (id: string, isOn: boolean) =>
    onChange((latest) => ({ ...latest, bottomTabs: withEntry(latest.bottomTabs, id, isOn) }));

  return (
    <Card>
      <Row
        icon="grid"
        tone="purple"
        title="Нижняя панель"
        note={`${count} из ${MOST_BUTTONS} кнопок. Настройки доступны только через меню.`}
      />
      {FIXED_BUTTONS.map(({ icon, label }) => (
        <SwitchRow
          key={label}
          icon={icon}
          tone="neutral"
          title={label}
          note="Постоянная кнопка"
          on
          disabled
          onChange={() => {}}
        />
      ))}
      {BOTTOM_TAB_CANDIDATES.map(({ id, icon, label }) => {
        // In a full bar only the switches that are off are locked. Otherwise nobody could make
        // room for another button.
        const isOn = bottomTabs.includes(id);
        return (
          <SwitchRow
            key={id}
            icon={icon as IconName}
            tone="neutral"
            title={label}
            on={isOn}
            disabled={isSaving || (isFull && !isOn)}
            onChange={(on) => handleChange(id, on)}
          />
        );
      })}
    </Card>
  );
}
