/*
 * Shows a phone contact with a button that shares an invitation to the app. The close button and
 * the modal itself both end in onClose, and the owner then removes the sheet. Sharing does not
 * close it, so the user can invite again.
 */
import { Btn } from '../ui/controls/Btn';
import { IconBtn } from '../ui/controls/IconBtn';
import { initialsFrom } from '../core/text/initials';
import { Modal } from '../ui/layers/Modal';
import { PlainAvatar } from '../ui/look/PlainAvatar';
import { contactColorFor } from './contact-colors';
import { type PhoneContact, phoneContactSubtitle } from './phone-book';
import { shareAppInvite } from './share-invite';
import styles from './Contacts.module.css';

interface InviteSheetProps {
  contact: PhoneContact;
  onClose: () => void;
}

/** Somebody from the address book who does not use the service yet. */
export function InviteSheet({ contact, onClose }: InviteSheetProps) {
  // An empty id falls back to the name, just as in the contact's list row, so both show the same
  // colour. For example, a code sum of 20 gives 20 % 6 = 2, the third colour.
  const { id, name } = contact;
  return (
    <Modal label={name} className={styles.invite} isQuestion onClose={onClose}>
      <IconBtn icon="close" title="Закрыть" className={styles.close} onClick={onClose} />
      <PlainAvatar initials={initialsFrom(name)} color={contactColorFor(id || name)} size={84} />
      <h3>{name}</h3>
      <p className={styles.subtitle}>{phoneContactSubtitle(contact)}</p>
      <p className={styles.explanation}>Этот контакт пока не найден в Таво.Чат. Можно отправить приглашение.</p>
      <Btn className={styles.wide} onClick={() => void shareAppInvite()}>
        Пригласить
      </Btn>
    </Modal>
  );
}
