import styles from './NoteColors.module.css';

/** The colours that the picker offers. */
export const NOTE_COLORS = [
  { key: 'default', label: 'Белый' },
  { key: 'blue', label: 'Синий' },
  { key: 'green', label: 'Зелёный' },
  { key: 'yellow', label: 'Жёлтый' },
  { key: 'red', label: 'Красный' },
  { key: 'purple', label: 'Фиолетовый' },
] as const;

/** The class that sets `--note-bg`, `--note-line` and `--note-dot`. Unknown colours look like the default one. */
export const noteColorClass = (color: string): string | undefined =>
  styles[NOTE_COLORS.some(({ key }) => key === color) ? color : 'default'];
