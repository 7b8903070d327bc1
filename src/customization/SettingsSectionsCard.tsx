import type { Customization } from '../core/records/user';
import { SETTINGS_SECTION_LIST } from '../core/settings-sections';
import { Card } from '../ui/controls/Card';
import { Checkbox } from '../ui/controls/Checkbox';
import { Row } from '../ui/controls/Rows';
import styles from './Customization.module.css';

interface SettingsSectionsCardProps {
  block: Customization;
  onChange: (block: Customization) => void;
}

/**
 * Chooses the sections that the settings list. The section of this page always stays, so that users can undo
 * everything.
 */
export function SettingsSectionsCard({ block, onChange }: SettingsSectionsCardProps) {
  const { settingsSections } = block;
  const handleChange = (id: string, isOn: boolean) => {
    const others = settingsSections.filter((section) => section !== id);
    onChange({ ...block, settingsSections: isOn ? [...others, id] : others });
  };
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
