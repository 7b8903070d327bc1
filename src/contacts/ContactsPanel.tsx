/*
 * Joins three sources into one screen: chats from the store, the phone's address book and the
 * people search. The typed text lives in the panel and goes to useContactLists, which returns the
 * local rows and the state of the global search. Local and found rows share one open handler; it
 * leads either to a conversation through onOpenChat or to an invitation sheet for a phone contact.
 * The new-chat dialog, the permission request and the sheet are drawn over the list, each from its
 * own piece of state.
 */
import { useDeferredValue, useMemo, useState } from 'react';
import type { CreateChatStep } from '../chatlist/new-chat/NewChatModal';
import { useChatStore } from '../core/stores/chat-store';
import { usePeopleSearch } from '../people/use-people-search';
import { isNativeApp } from '../platform/app-kind';
import { cn } from '../ui/cn';
import { IconBtn } from '../ui/controls/IconBtn';
import { LinkRow } from '../ui/controls/Rows';
import { ScreenHeader } from '../ui/controls/ScreenHeader';
import { SearchInput } from '../ui/controls/SearchInput';
import { Announced } from '../ui/controls/Announced';
import { useDelayedFlag } from '../ui/hooks/use-delayed-flag';
import { lateDialog } from '../ui/layers/late';
import { PermissionRequestModal } from '../ui/layers/PermissionRequestModal';
import { SkeletonList } from '../ui/look/Skeleton';
import { TCIcon } from '../ui/look/TCIcon';
import { RefusalNote } from '../ui/RefusalNote';
import { ContactGroups } from './ContactGroups';
import { contactsFromChats, listContactRows, listFoundRows } from './contact-rows';
import { ContactRow } from './ContactRow';
import { SEARCH_FAILURE } from './contact-search';
import { InviteSheet } from './InviteSheet';
import type { PhoneContact } from './phone-book';
import { PhoneBookRows } from './PhoneBookRows';
import { shareAppInvite } from './share-invite';
import { useContactOpening } from './use-contact-opening';
import { usePhoneBook } from './use-phone-book';
import list from '../chatlist/ChatList.module.css';
import styles from './Contacts.module.css';

/**
 * Created once at module level. Inside the component each render would make a new component type,
 * and an open dialog would lose its state.
 */
const NewChatModal = lateDialog(() =>
  import('../chatlist/new-chat/NewChatModal').then((module) => module.NewChatModal),
);

const SEARCH_PAUSE_MS = 250;
/**
 * Compared with the trimmed text, so " а " counts as one character and does not start a global
 * search.
 */
const MIN_SEARCH = 2;
/**
 * Kept outside the component so that usePeopleSearch receives the same array on every render.
 */
const ALL_KINDS = ['user', 'group', 'channel', 'bot'] as const;

interface ContactsPanelProps {
  onOpenChat: (chatId: string) => void;
}

/** The people whom the user talks to, the phone's address book, and a search for everybody else. */
export function ContactsPanel({ onOpenChat }: ContactsPanelProps) {
  // null means that the search field is closed, an empty string that it is open with nothing
  // typed. Both list all contacts. Closing the field sets null and so drops the text.
  const [query, setQuery] = useState<string | null>(null);
  // The step at which the dialog starts, or null while it is closed.
  const [newChat, setNewChat] = useState<CreateChatStep | null>(null);
  const book = usePhoneBook();
  const { rows, search } = useContactLists(book.contacts, query ?? '');
  const { invited, open, closeInvitation } = useContactOpening(onOpenChat);
  // The placeholder is for a load with nothing to show yet. During a refresh the contacts already
  // listed stay in place without it.
  const isWaiting = useDelayedFlag(book.isBusy && book.contacts.length === 0 ? 'phone-book' : null, 200);

  // A running search counts as a find. Its rows are empty until it ends, and without this the
  // "nothing found" texts would flash up at each new query.
  const hasFound = search.isSearching || search.rows.length > 0;
  // A busy address book may still bring rows, so the list is not called empty before it is done.
  const isEmpty = rows.length === 0 && !book.isBusy && !hasFound;

  return (
    <div className={list.panel}>
      <ScreenHeader
        title="Контакты"
        subtitle={search.isSearching ? 'Ищем...' : `${rows.length} контактов`}
        allowContentOverlay={false}
        actions={
          <>
            <IconBtn
              icon="search"
              title="Поиск"
              aria-pressed={query !== null}
              onClick={() => setQuery(query === null ? '' : null)}
            />
            <IconBtn icon="edit" title="Новый чат" onClick={() => setNewChat('menu')} />
          </>
        }
      />
      <div className={list.sheet}>
        {query !== null && (
          <div className={styles.search}>
            <SearchInput
              // oxlint-disable-next-line jsx-a11y/no-autofocus -- the field was opened to type here
              autoFocus
              placeholder="Поиск контактов"
              aria-label="Поиск контактов"
              autoComplete="off"
              value={query}
              onChange={(event) => setQuery(event.target.value)}
            />
          </div>
        )}
        <div className={cn(list.list, list.belowButton)}>
          <div className={list.inset}>
            <LinkRow icon="users" title="Новая группа" onClick={() => setNewChat('group')} />
            <LinkRow icon="globe" tone="purple" title="Новый канал" onClick={() => setNewChat('channel')} />
            <LinkRow icon="user-add" tone="green" title="Пригласить друзей" onClick={() => void shareAppInvite()} />
            {isNativeApp() && <PhoneBookRows book={book} />}
            {isWaiting && <SkeletonList />}
            <RefusalNote refusal={book.hasFailed ? { message: 'Не удалось загрузить контакты телефона' } : null} />
            <RefusalNote refusal={search.hasFailed ? { message: SEARCH_FAILURE } : null} />
            <Announced>
              {isEmpty && (
                <p className={styles.empty}>
                  {query?.trim()
                    ? 'Ничего не найдено'
                    : 'Контакты появятся здесь из ваших диалогов или после выбора в телефоне'}
                </p>
              )}
            </Announced>
            <ContactGroups rows={rows} onOpen={open} />
            {search.isOn && !search.hasFailed && (
              <section aria-label="Глобальный поиск" aria-busy={search.isSearching}>
                <h3 className={styles.letter}>Глобальный поиск</h3>
                {search.isSearching && <SkeletonList count={4} />}
                {search.rows.map((row) => (
                  <ContactRow key={row.id} row={row} onOpen={open} />
                ))}
                {!hasFound && <p className={styles.empty}>В глобальном поиске ничего не найдено</p>}
              </section>
            )}
          </div>
        </div>
        <button type="button" aria-label="Новый чат" className={list.newChat} onClick={() => setNewChat('menu')}>
          <TCIcon name="edit" size={22} />
        </button>
      </div>

      {newChat && (
        <NewChatModal
          initialFlow={newChat}
          onClose={() => setNewChat(null)}
          onChatCreated={(chatId) => {
            // The dialog is closed here as well, since it would otherwise stay open for as long as
            // this panel remains mounted.
            setNewChat(null);
            onOpenChat(chatId);
          }}
        />
      )}
      {book.isDenied && <PermissionRequestModal permission="contacts" onClose={book.closePrompt} />}
      {invited && <InviteSheet contact={invited} onClose={closeInvitation} />}
    </div>
  );
}

/** The people and chats that match the search, from this device and from the service. */
function useContactLists(phoneContacts: readonly PhoneContact[], query: string) {
  const chats = useChatStore((state) => state.chats);
  // Filtering and sorting run again only when the store holds a new chats array. The stable result
  // also keeps the memo of the rows below valid.
  const contacts = useMemo(() => contactsFromChats(chats), [chats]);
  // The search field reacts at once. A long list may follow a moment later.
  const listed = useDeferredValue(query);
  // While the user types, the first render still has the old deferred text, so this returns the
  // same array and the memoised ContactGroups can skip its work. That also needs an onOpen that
  // keeps its identity.
  const rows = useMemo(() => listContactRows(contacts, phoneContacts, listed), [contacts, phoneContacts, listed]);

  const wanted = query.trim();
  const isOn = wanted.length >= MIN_SEARCH;
  // A hook must run on every render, so a query that is too short is passed on as an empty string
  // instead of skipping the call.
  const { found, isSearching, failure } = usePeopleSearch(isOn ? wanted : '', ALL_KINDS, SEARCH_PAUSE_MS);
  // Results of the previous query are hidden while the next one runs. The filter compares with the
  // rows on screen, not with all contacts: somebody whose row does not match the text can still
  // appear as a global result.
  const foundRows = isSearching ? [] : listFoundRows(found, rows, chats);
  // An earlier failure is not reported while a new search is under way.
  return { rows, search: { isOn, isSearching, rows: foundRows, hasFailed: !isSearching && Boolean(failure) } };
}
