/*
 * Searches for a person and starts a private or secret chat with the one picked. The typed text
 * drives the search, and a picked row goes through `create`, which runs the matching start
 * function and passes the id on. Rows are disabled while that runs. A failed search shows among
 * the results, a failed creation below them.
 */
import { useState } from 'react';
import type { SearchEntry } from '../../core/records/user';
import { Notice } from '../../ui/controls/Notice';
import { SearchInput } from '../../ui/controls/SearchInput';
import { Announced } from '../../ui/controls/Announced';
import { startDirectChat, startSecretChat } from './create-chats';
import { RefusalNote } from '../../ui/RefusalNote';
import { useChatCreation } from './use-chat-creation';
import { personKey, usePeopleSearch } from '../../people/use-people-search';
import { UserPickRow } from '../../people/UserPickRow';
import styles from './NewChat.module.css';

interface NewChatPersonProps {
  secret: boolean;
  onChatCreated: (chatId: string) => void;
}

/** Finds the person for a private or secret chat. */
export function NewChatPerson({ secret, onChatCreated }: NewChatPersonProps) {
  const [query, setQuery] = useState('');
  const { isBusy, refusal, create } = useChatCreation(onChatCreated);
  const { found, isSearching, failure } = usePeopleSearch(query, PEOPLE);

  // The direct start returns its id at once and the secret one returns a promise; `create` awaits
  // either.
  const handlePick = (person: SearchEntry) =>
    void create(() => (secret ? startSecretChat(person) : startDirectChat(person)));

  // Spaces alone count as empty, so they bring up the hint and not the message that nothing was
  // found.
  const isEmpty = query.trim() === '';
  return (
    <div className={styles.step}>
      <SearchInput
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the field is what the step is for
        autoFocus
        placeholder="Поиск пользователей"
        aria-label="Поиск пользователей"
        value={query}
        onChange={(event) => setQuery(event.target.value)}
      />
      <div className={styles.people}>
        {isEmpty && <Notice state="empty" title={`Начните вводить имя или ${secret ? '@login' : '@username'}`} />}
        {failure && <Notice {...failure} />}
        <Announced>
          {!isEmpty && !isSearching && !failure && found.length === 0 && (
            <Notice state="empty" title="Ничего не найдено" />
          )}
        </Announced>
        {found.map((person) => (
          <UserPickRow key={personKey(person)} entry={person} disabled={isBusy} onPick={handlePick} />
        ))}
      </div>
      <RefusalNote refusal={refusal} />
    </div>
  );
}

/**
 * Declared outside the component, so each render passes the same array to the search hook.
 */
const PEOPLE = ['user'] as const;
