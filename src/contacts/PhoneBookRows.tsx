/*
 * Offers the actions of the address book hook as rows, all disabled while one is running so that
 * they cannot overlap.
 */
import { LinkRow } from '../ui/controls/Rows';
import type { usePhoneBook } from './use-phone-book';

/** Gives the app access to the phone's address book, and takes it away. */
export function PhoneBookRows({ book }: { book: ReturnType<typeof usePhoneBook> }) {
  // Contacts can be present without a connected book, after single ones were picked. The row that
  // deletes them therefore checks both values.
  const { connected, contacts, isBusy, restore, run } = book;
  return (
    <>
      <LinkRow icon="phone" title="Выбрать контакты" disabled={isBusy} onClick={() => run('pick')} />
      {connected ? (
        <LinkRow icon="refresh" title="Обновить книгу" disabled={isBusy} onClick={restore} />
      ) : (
        <LinkRow icon="id-card" title="Подключить всю книгу" disabled={isBusy} onClick={() => run('connect')} />
      )}
      {(connected || contacts.length > 0) && (
        <LinkRow
          danger
          icon="trash"
          title="Отключить и удалить сохранённые контакты"
          disabled={isBusy}
          onClick={() => run('clear')}
        />
      )}
    </>
  );
}
