import { type FormEvent, useState } from 'react';
import { COMPOSER_MENU } from '../core/menu-labels';
import { Btn } from '../ui/controls/Btn';
import { Input } from '../ui/controls/Input';
import { Modal } from '../ui/layers/Modal';
import { ToggleLine } from '../ui/controls/Toggle';
import styles from './LinkDialog.module.css';

/** The beginning that the dialog offers, before a copied address that has its own. */
const SPARE_START = /^https:\/\/\s*(?=https?:\/\/|mailto:|tel:)/i;

interface LinkDialogProps {
  /** An edit changes only the words of a message, and not whether it has a preview. */
  isEditing: boolean;
  onInsert: (href: string, hasPreview: boolean) => void;
  onClose: () => void;
}

/** Asks for the address of a link. */
export function LinkDialog({ isEditing, onInsert, onClose }: LinkDialogProps) {
  const [href, setHref] = useState('https://');
  const [hasPreview, setHasPreview] = useState(true);
  const [error, setError] = useState('');

  const handleSubmit = (event: FormEvent) => {
    event.preventDefault();
    const address = href.trim();
    if (/^(?:https?:\/\/|mailto:|tel:)/i.test(address)) onInsert(address, hasPreview);
    else setError('Укажите ссылку с https://, http://, mailto: или tel:');
  };

  return (
    <Modal title={COMPOSER_MENU.addLink} onClose={onClose}>
      <form className={styles.form} noValidate onSubmit={handleSubmit}>
        <Input
          label="Адрес"
          type="url"
          inputMode="url"
          placeholder="https://example.com"
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- the dialog asks for nothing else
          autoFocus
          value={href}
          error={error}
          onChange={(event) => {
            setHref(event.target.value.replace(SPARE_START, ''));
            setError('');
          }}
        />
        {!isEditing && (
          <ToggleLine
            on={hasPreview}
            onChange={setHasPreview}
            label="Показывать предпросмотр ссылки"
            className={styles.row}
          >
            Показывать предпросмотр ссылки
          </ToggleLine>
        )}
        <div className={styles.buttons}>
          <Btn variant="secondary" onClick={onClose}>
            Отмена
          </Btn>
          <Btn type="submit">Добавить</Btn>
        </div>
      </form>
    </Modal>
  );
}
