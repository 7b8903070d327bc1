import { useEffect, useRef, useState } from 'react';
import { toastRefusal } from '../chats/refusals';
import { useStableCallbacks } from '../ui/hooks/use-stable-callbacks';
import type { ContactRowData } from './contact-rows';
import { findPhoneContact, openSearchEntry } from './contact-search';
import type { PhoneContact } from './phone-book';

/** Opens what was pressed. Somebody of the address book has to be looked for first, and may be invited instead. */
export function useContactOpening(onOpenChat: (chatId: string) => void) {
  const [openingId, setOpeningId] = useState<string | null>(null);
  const [invited, setInvited] = useState<PhoneContact | null>(null);
  /** The row that was pressed last, until the user leaves. */
  const latest = useRef('');
  useEffect(() => () => void (latest.current = ''), []);

  const open = async (row: ContactRowData) => {
    latest.current = row.id;
    if (row.kind === 'chat') return onOpenChat(row.chat.id);
    const isWanted = () => latest.current === row.id;
    setOpeningId(row.id);
    try {
      const entry = row.kind === 'search' ? row.user : await findPhoneContact(row.contact);
      const chatId = entry && isWanted() && (await openSearchEntry(entry));
      if (chatId && isWanted()) onOpenChat(chatId);
      if (!entry && row.kind === 'phonebook' && isWanted()) setInvited(row.contact);
    } catch (error) {
      if (isWanted()) toastRefusal('Не удалось открыть чат', error);
    }
    setOpeningId((current) => (current === row.id ? null : current));
  };

  const callbacks = useStableCallbacks({ open: (row: ContactRowData) => void open(row) });
  return { ...callbacks, openingId, invited, closeInvitation: () => setInvited(null) };
}
