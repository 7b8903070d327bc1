import { useEffect, useRef, useState } from 'react';
import { toastRefusal } from '../chats/refusals';
import { watchWaiting } from '../core/api/press-answer';
import { useStableCallbacks } from '../ui/hooks/use-stable-callbacks';
import type { ContactRowData } from './contact-rows';
import { findPhoneContact, openSearchEntry } from './contact-search';
import type { PhoneContact } from './phone-book';

/**
 * Opens the pressed row. A person from the address book is first searched on the service. If the person does not use
 * it, the user can send an invitation.
 */
export function useContactOpening(onOpenChat: (chatId: string) => void) {
  const [openingId, setOpeningId] = useState<string | null>(null);
  const [invited, setInvited] = useState<PhoneContact | null>(null);
  /** The row that was pressed last; empty after the user has left. */
  const latest = useRef('');
  useEffect(() => () => void (latest.current = ''), []);

  const open = async (row: ContactRowData) => {
    latest.current = row.id;
    if (row.kind === 'chat') return onOpenChat(row.chat.id);
    const isWanted = () => latest.current === row.id;
    const isWaiting = watchWaiting();
    setOpeningId(row.id);
    try {
      const entry = row.kind === 'search' ? row.user : await findPhoneContact(row.contact);
      const chatId = entry && isWanted() && (await openSearchEntry(entry));
      if (!isWanted() || !isWaiting()) return;
      if (chatId) onOpenChat(chatId);
      if (!entry && row.kind === 'phonebook') setInvited(row.contact);
    } catch (error) {
      if (isWanted()) toastRefusal('Не удалось открыть чат', error);
    } finally {
      setOpeningId((current) => (current === row.id ? null : current));
    }
  };

  const callbacks = useStableCallbacks({ open: (row: ContactRowData) => void open(row) });
  return { ...callbacks, openingId, invited, closeInvitation: () => setInvited(null) };
}
