import type { ReactNode } from 'react';
import { Face } from './Face';
import styles from './PersonLine.module.css';

interface PersonLineProps {
  id: string;
  name: string;
  /** The second line: a login, the last visit or an action. */
  note?: ReactNode;
  avatar?: string;
}

/** The picture, name and second line of a person in a row. */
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
