/*
 * Lets the user change two e-mail addresses and a phone number, each with a form of its own.
 * handleRequest sends the new contact; if the service asks for confirmation, the returned hash is
 * kept in state and opens the code dialog. handleConfirm then sends the hash with the code, and
 * only after that does the new contact enter the stored user. All three forms and the dialog share
 * one busy state.
 */
import { useState } from 'react';
import type { User } from '../../core/records/user';
import { changeOwnUser } from '../change-own-user';
import { postProfileForm } from '../profile-service-api';
import { ContactCodeDialog } from './ContactCodeDialog';
import { ContactCodeField } from './ContactCodeField';
import type { ProfileFormProps } from './ProfileAppearanceForm';
import { useDraft } from './use-draft';
import styles from './Editor.module.css';

type ContactField = 'email' | 'additionalEmail' | 'phone';

/** A new contact that is not confirmed yet. */
interface Confirmation {
  field: ContactField;
  /**
   * Comes from the reply to the request and goes back with the code, in place of the contact
   * itself.
   */
  hash: string;
  target: string;
}

interface Contact {
  field: ContactField;
  /** The name of the field in the service's forms. */
  name: string;
  label: string;
  type: 'email' | 'tel';
  placeholder: string;
}

const CONTACTS: Contact[] = [
  { field: 'email', name: 'email', label: 'Основной email', type: 'email', placeholder: 'Адрес почты' },
  {
    field: 'additionalEmail',
    name: 'additional_email',
    label: 'Дополнительный email',
    type: 'email',
    placeholder: 'Адрес почты',
  },
  { field: 'phone', name: 'phone', label: 'Телефон', type: 'tel', placeholder: '+79998887766' },
];

/**
 * The path takes the field name, but the form takes Contact.name: additionalEmail is posted to
 * "/edit/additionalEmail" as additional_email.
 */
const profileEditPath = (field: ContactField): string => `/edit/${field}`;

/** The e-mail addresses and the phone number of the user. They also serve to recover the account. */
export function ProfileContactForms({ user, isBusy, note, save }: ProfileFormProps) {
  const { fields, change, settle } = useDraft(readContacts(user), () => isBusy);
  const [confirmation, setConfirmation] = useState<Confirmation | null>(null);

  const handleRequest = ({ field, name }: Contact) =>
    save(async () => {
      // Trimmed once and kept in the confirmation, so the contact stored later is the one that was
      // sent.
      const target = fields[field].trim();
      // The empty change leaves the stored contact as it is, since it may still need confirmation.
      const reply = await changeOwnUser({}, () => postProfileForm(profileEditPath(field), { [name]: target }));
      // The dialog needs the hash, so it opens only when the reply has both.
      if (reply.confirmation_required && typeof reply.hash === 'string') {
        setConfirmation({ field, hash: reply.hash, target });
        return 'Код подтверждения отправлен';
      }
      return 'Контакт обновлён';
    });

  const handleConfirm = async ({ field, hash, target }: Confirmation, code: string) => {
    const isSaved = await save(async () => {
      await changeOwnUser({ [field]: target }, () => postProfileForm(profileEditPath(field), { hash, code }));
      return 'Контакт подтверждён';
    });
    // A refused code leaves the confirmation in place; the dialog shows the error and the same
    // hash serves the next attempt.
    if (!isSaved) return;
    // settle gets the text as it stands in the field, perhaps with spaces around it, while the
    // stored user got the trimmed target.
    settle({ [field]: fields[field] });
    setConfirmation(null);
  };

  return (
    <div className={styles.contacts}>
      {CONTACTS.map((contact) => (
        <ContactCodeField
          key={contact.field}
          label={contact.label}
          type={contact.type}
          placeholder={contact.placeholder}
          value={fields[contact.field]}
          setValue={(value) => change({ [contact.field]: value })}
          busy={isBusy}
          onSave={() => void handleRequest(contact)}
        />
      ))}
      {confirmation && (
        <ContactCodeDialog
          target={confirmation.target}
          isBusy={isBusy}
          error={note?.hasFailed ? note.text : undefined}
          onConfirm={(code) => void handleConfirm(confirmation, code)}
          onClose={() => setConfirmation(null)}
        />
      )}
    </div>
  );
}

/**
 * Missing contacts become empty strings, so the inputs always have a value to show.
 */
const readContacts = ({ email = '', additionalEmail = '', phone = '' }: User) => ({ email, additionalEmail, phone });
