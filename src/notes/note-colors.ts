import styles from './NoteColors.module.css';

/** The colours of notes, as the picker offers them. */
export const NOTE_COLORS = [
  { key: 'default', label: 'Белый' },
  { key: 'blue', label: 'Синий' },
  { key: 'green', label: 'Зелёный' },
  { key: 'yellow', label: 'Жёлтый' },
  { key: 'red', label: 'Красный' },
  { key: 'purple', label: 'Фиолетовый' },
] as const;

/** Sets `--note-bg`, `--note-line` and `--note-dot`; colours that are not known look like the first. */
export const noteColorClass = (color: string): string | undefined =>
  styles[NOTE_COLORS.some(({ key }) => key === color) ? color : 'default'];
