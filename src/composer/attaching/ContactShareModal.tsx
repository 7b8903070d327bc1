/*
 * Collects a name and a phone number and sends them as a contact message directly, without passing
 * through the pending attachments. Both the button and the submit handler depend on the same
 * completeness check. After sending, `onSent` closes the screen.
 */
import { type FormEvent, useId, useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { Input } from '../../ui/controls/Input';
import { AttachmentScreen } from '../../ui/layers/AttachmentScreen';
import { shareContact } from '../special-messages';
import type { AttachmentScreenTools } from './AttachmentViews';
import styles from './ContactShareModal.module.css';

/**
 * Counts digits only, so short service numbers pass.
 */
const MIN_DIGITS = 3;

/** Sends a person's name and number. */
export function ContactShareModal({ onBack, onClose, onSent, ...tools }: AttachmentScreenTools) {
  const [name, setName] = useState('');
  const [phone, setPhone] = useState('');
  // The button sits in the screen's footer, outside the form. This id ties them together, so a
  // press there submits the form.
  const formId = useId();
  // Spaces alone aren't a name, and punctuation doesn't count in the number: "+7 (9" has two
  // digits and is refused, "1-12" has three and passes.
  const isComplete = name.trim() !== '' && phone.replace(/\D/g, '').length >= MIN_DIGITS;

  const handleSubmit = (event: FormEvent) => {
    event.preventDefault();
    if (!isComplete) return;
    // The number goes out as typed, without outer spaces; the digits-only form serves just the
    // check.
    shareContact(tools, [{ name: name.trim(), phone: phone.trim() }]);
    onSent();
  };

  return (
    <AttachmentScreen
      title="Поделиться контактом"
      isShort
      onBack={onBack}
      onClose={onClose}
      footer={
        <Btn type="submit" form={formId} className={styles.send} disabled={!isComplete}>
          Отправить
        </Btn>
      }
    >
      <form id={formId} className={styles.form} autoComplete="off" onSubmit={handleSubmit}>
        <Input
          label="Имя"
          placeholder="Имя контакта"
          maxLength={120}
          autoComplete="off"
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- the screen is a form
          autoFocus
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <Input
          label="Телефон"
          type="tel"
          inputMode="tel"
          placeholder="+7 900 000-00-00"
          maxLength={40}
          autoComplete="off"
          value={phone}
          onChange={({ target }) => setPhone(target.value)}
        />
      </form>
    </AttachmentScreen>
  );
}
