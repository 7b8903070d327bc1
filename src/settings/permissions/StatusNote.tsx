import styles from './Permissions.module.css';

interface StatusNoteProps {
  /** What it is for. */
  text: string;
  /** How it stands. */
  status: string;
  tone?: 'good' | 'bad';
}

export const StatusNote = ({ text, status, tone }: StatusNoteProps) => (
  <>
    {text}
    <span className={tone ? styles[tone] : styles.status}>{status}</span>
  </>
);
