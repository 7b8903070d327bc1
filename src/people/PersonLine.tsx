import { Face } from './Face';
import styles from './PersonLine.module.css';

interface PersonLineProps {
  id: string;
  name: string;
  login?: string;
  avatar?: string;
}

/** Who a row is about. */
export function PersonLine({ id, name, login, avatar }: PersonLineProps) {
  return (
    <>
      <Face id={id} name={name} avatar={avatar} size={40} />
      <span className={styles.text}>
        <b>{name}</b>
        {login && <span>@{login}</span>}
      </span>
    </>
  );
}
