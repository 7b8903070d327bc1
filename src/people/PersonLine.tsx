import type { ReactNode } from 'react';
import { Face } from './Face';
import styles from './PersonLine.module.css';

interface PersonLineProps {
  id: string;
  name: string;
  /** The second line: a login, when they were here, what they did. */
  note?: ReactNode;
  avatar?: string;
}

/** Who a row is about. */
export function PersonLine({ id, name, note, avatar }: PersonLineProps) {
  return (
    <>
      <Face id={id} name={name} avatar={avatar} size={40} />
      <span className={styles.text}>
        <b>{name}</b>
        {note && <span>{note}</span>}
      </span>
    </>
  );
}
