import styles from './StatusNote.module.css';

interface StatusNoteProps {
  /** What it is for. */
  text: string;
  /** How it stands. */
  status: string;
  tone?: 'good' | 'bad';
}

/** The second line of a row, with a third one for how things stand. */
export const StatusNote = ({ text, status, tone }: StatusNoteProps) => (
  <>
    {text}
    <span className={tone ? styles[tone] : styles.status}>{status}</span>
  </>
);
