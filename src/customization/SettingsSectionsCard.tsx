/*
 * Draws one checkbox per entry of SETTINGS_SECTION_LIST, ticked when the entry's id is in the
 * block's settingsSections. The card keeps no state of its own: a press sends a function through
 * onChange, and the tick moves once the parent passes a new block.
 */
import { withEntry } from '../core/list-edits';
import type { Customization } from '../core/records/user';
import { SETTINGS_SECTION_LIST } from '../core/settings-sections';
import { Card } from '../ui/controls/Card';
import { Checkbox } from '../ui/controls/Checkbox';
import { Row } from '../ui/controls/Rows';
import type { CustomizationChange } from './menu-switches';
import styles from './Customization.module.css';

interface SettingsSectionsCardProps {
  block: Customization;
  onChange: (change: CustomizationChange) => void;
}

/**
 * Chooses the sections that the settings list. The section of this page always stays, so that users can undo
 * everything.
 */
export function SettingsSectionsCard({ block, onChange }: SettingsSectionsCardProps) {
  const { settingsSections } = block;
  // The change is a function of the latest block, so a press touches just its own id and keeps
  // sections that changed after this render. Building on settingsSections from the props would
  // overwrite them.
  const handleChange = (id: string, isOn: boolean) =>
    onChange((latest) => ({ ...latest, settingsSections: withEntry(latest.settingsSections, id, isOn) }));
  return (
    <Card>
      <Row icon="settings" tone="orange" title="Пункты настроек" note="Кастомизация всегда видна" />
      <div className={styles.sections}>
        {SETTINGS_SECTION_LIST.map(({ id, label, group }) => (
          <label key={id} htmlFor={`section-${id}`}>
            <Checkbox
              id={`section-${id}`}
              checked={settingsSections.includes(id)}
              onChange={(isOn) => handleChange(id, isOn)}
            />
            <span>
              <b>{label}</b>
              <small>{group}</small>
            </span>
          </label>
        ))}
      </div>
    </Card>
  );
}
