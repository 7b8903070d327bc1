import { firstTwoLetters } from '../core/text/initials';
import { goToPage } from '../core/page-address';
import { Btn } from '../ui/controls/Btn';
import { PlainAvatar } from '../ui/look/PlainAvatar';
import { TCIcon } from '../ui/look/TCIcon';
import styles from './LinkCard.module.css';
import { LinkPage } from './LinkPage';

interface LinkTargetProps {
  name: string | undefined;
  avatar: string | undefined;
  /** A short description in one line. */
  subtitle: string;
  note?: string;
  button: string;
  isBusy: boolean;
  onOpen: () => void;
}

/** The target of a link, and a button that opens it. */
export function LinkTarget({ name, avatar, subtitle, note, button, isBusy, onOpen }: LinkTargetProps) {
  return (
    <>
      <PlainAvatar initials={firstTwoLetters(name?.replace(/^@/, ''), '?')} avatar={avatar} size={88} />
      <h1 className={styles.title}>{name}</h1>
      <p className={styles.text}>{subtitle}</p>
      {note && <p className={styles.text}>{note}</p>}
      <Btn className={styles.button} disabled={isBusy} onClick={onOpen}>
        {button}
      </Btn>
    </>
  );
}

interface LinkFailureProps {
  title: string;
  reason: string;
  /** The error text of the service, if there is one. */
  detail?: string;
}

/** Says that a link does not work, and offers a way to continue. */
export function LinkFailure({ title, reason, detail }: LinkFailureProps) {
  return (
    <LinkPage>
      <span className={styles.mark}>
        <TCIcon name="close" size={32} />
      </span>
      <h1 className={styles.title}>{title}</h1>
      <div role="alert" className={styles.text}>
        <p>{reason}</p>
        {detail && <p>{detail}</p>}
      </div>
      <Btn className={styles.button} onClick={() => goToPage('/m')}>
        На главную
      </Btn>
    </LinkPage>
  );
}
