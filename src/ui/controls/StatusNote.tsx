import styles from './StatusNote.module.css';

interface StatusNoteProps {
  /** The purpose of the row. */
  text: string;
  /** The current state. */
  status: string;
  tone?: 'good' | 'bad';
}

/** The second line of a row, and a third line for the current state. */
export const StatusNote = ({ text, status, tone }: StatusNoteProps) => (
  <>
    {text}
    <span className={tone ? styles[tone] : styles.status}>{status}</span>
  </>
);
