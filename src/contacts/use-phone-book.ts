import { useMutation, useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { ownKey, queryClient } from '../core/api/query-client';
import { onReturn } from '../core/on-return';
import { isNativeApp } from '../platform/app-kind';
import { isNativePermissionDeniedError } from '../platform/browser/permissions';
import { type PhoneContact, phoneBookApi } from './phone-book';

interface PhoneBook {
  contacts: readonly PhoneContact[];
  /** Whether the app may read the whole address book. */
  connected: boolean;
}

const NOTHING: PhoneBook = { contacts: [], connected: false };

/** The actions on the address book. A value that an action does not return stays as it was. */
const STEPS = {
  pick: async () => ({ contacts: await phoneBookApi.pickPhoneBookContacts() }),
  connect: async () => ({ contacts: await phoneBookApi.connectPhoneBook(), connected: true }),
  clear: async () => {
    await phoneBookApi.clearPhoneBook();
    return NOTHING;
  },
} satisfies Record<string, () => Promise<Partial<PhoneBook>>>;

/** The phone's contacts. They are read again when the user returns to the app. Only one action runs at a time. */
export function usePhoneBook() {
  const queryKey = ownKey('phone-book');
  const book = useQuery({
    queryKey,
    queryFn: phoneBookApi.restorePhoneBook,
    enabled: isNativeApp(),
    staleTime: 0,
    refetchOnWindowFocus: false,
  });
  const step = useMutation({
    mutationFn: (name: keyof typeof STEPS): Promise<Partial<PhoneBook>> => STEPS[name](),
    onSuccess: (change) =>
      queryClient.setQueryData<PhoneBook>(queryKey, (known = NOTHING) => ({ ...known, ...change })),
  });
  const isBusy = book.isFetching || step.isPending;

  const restore = useEffectEvent(() => {
    if (isNativeApp() && !isBusy && document.visibilityState === 'visible') void book.refetch();
  });
  useEffect(() => onReturn(() => restore()), []);

  const isDenied = isNativePermissionDeniedError(step.error);
  return {
    ...(book.data ?? NOTHING),
    isBusy,
    isDenied,
    hasFailed: !isBusy && (book.isError || (step.isError && !isDenied)),
    closePrompt: step.reset,
    restore: () => {
      step.reset();
      void book.refetch();
    },
    run: step.mutate,
  };
}
