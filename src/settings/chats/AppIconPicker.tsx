/*
 * Draws one toggle button for each entry of APP_ICON_OPTIONS and reports the clicked value through
 * onPick. It keeps no state, so the pressed button changes only when the parent passes a new
 * value.
 */
import { APP_ICON_OPTIONS, type AppIcon } from './chat-options';
import styles from './AppIconPicker.module.css';

interface AppIconPickerProps {
  value: AppIcon;
  onPick: (icon: AppIcon) => void;
}

export function AppIconPicker({ value, onPick }: AppIconPickerProps) {
  return (
    <div className={styles.icons}>
      {APP_ICON_OPTIONS.map((option) => (
        <button
          key={option.value}
          type="button"
          aria-pressed={option.value === value}
          className={styles.icon}
          onClick={() => onPick(option.value)}
        >
          <img src={`/assets/images/icons/brand/${option.value}.svg`} alt="" width={28} height={28} />
          {option.label}
        </button>
      ))}
    </div>
  );
}
