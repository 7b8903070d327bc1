import { useState } from 'react';
import { toastRefusal } from '../ui/layers/refusals';
import { whileAwaited } from '../core/opening';
import { useStableCallbacks } from '../ui/hooks/use-stable-callbacks';
import type { ContactRowData } from './contact-rows';
import { findPhoneContact, openSearchEntry } from './contact-search';
import type { PhoneContact } from './phone-book';

/**
 * Opens the pressed row. A person from the address book is first searched on the service. If the person does not use
 * it, the user can send an invitation.
 */
export function useContactOpening(onOpenChat: (chatId: string) => void) {
  const [invited, setInvited] = useState<PhoneContact | null>(null);

  const open = async (row: ContactRowData) => {
    if (row.kind === 'chat') return onOpenChat(row.chat.id);
    try {
      const chatId = await whileAwaited(async (signal) => {
        const entry = row.kind === 'search' ? row.user : await findPhoneContact(row.contact);
        return entry && !signal.aborted ? openSearchEntry(entry) : null;
      });
      if (chatId) onOpenChat(chatId);
      else if (row.kind === 'phonebook') setInvited(row.contact);
    } catch (error) {
      toastRefusal('Не удалось открыть чат', error);
    }
  };

  const callbacks = useStableCallbacks({ open: (row: ContactRowData) => void open(row) });
  return { ...callbacks, invited, closeInvitation: () => setInvited(null) };
}
