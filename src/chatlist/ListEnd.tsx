/*
 * Fills the space after the rows of the list. The query goes to the people search, whose finds are
 * reduced by the chats already listed and then shown as global results. Those results, a failure
 * and the list's own loading state together decide whether an empty-list notice appears.
 */
import type { Chat } from '../core/records/chat';
import type { SearchEntry } from '../core/records/user';
import { EmptyChatList } from './EmptyChatList';
import { keepNewEntries, openGlobalSearchResult } from './global-search';
import { Announced } from '../ui/controls/Announced';
import { Notice } from '../ui/controls/Notice';
import { late, Nothing } from '../ui/layers/late';
import { usePeopleSearch } from '../people/use-people-search';
import styles from './ChatList.module.css';

const GlobalResults = late(() => import('./GlobalResults').then((module) => module.GlobalResults), Nothing);

const ALL_KINDS: readonly SearchEntry['kind'][] = ['user', 'group', 'channel', 'bot'];
const PAUSE_MS = 350;
/**
 * Counted after trimming: " a " has one character and starts no global search, "an" does.
 */
const MIN_QUERY = 2;

interface ListEndProps {
  /** The chats of the open tab. The search results leave them out. */
  listed: readonly Chat[];
  hasRows: boolean;
  isLoading: boolean;
  query: string;
  onOpen: (chatId: string) => void;
}

/** Shown after the rows: further search results from the service, or the reason why the list is empty. */
export function ListEnd({ listed, hasRows, isLoading, query, onOpen }: ListEndProps) {
  const wanted = query.trim();
  const isGlobal = wanted.length >= MIN_QUERY;
  // A hook must run in every render, so a short query is replaced by an empty one instead of
  // skipping the call.
  const { found, isSearching, failure } = usePeopleSearch(isGlobal ? wanted : '', ALL_KINDS, PAUSE_MS);
  const entries = keepNewEntries(found, listed);

  const openEntry = async (entry: SearchEntry) => {
    // Opening may yield no chat id, and then the list stays as it is.
    const chatId = await openGlobalSearchResult(entry);
    if (chatId) onOpen(chatId);
  };

  // The list counts as empty only once the search has settled without a failure. Otherwise
  // "nothing found" would flash before the results or stand beside the error.
  const isEmpty = !hasRows && entries.length === 0 && !isSearching && !failure;
  return (
    <>
      <Announced>
        {(isEmpty || (isLoading && !hasRows)) && <EmptyChatList isLoading={isLoading} hasQuery={query !== ''} />}
      </Announced>
      {failure && (
        <div className={styles.inset}>
          <Notice {...failure} />
        </div>
      )}
      {isGlobal && (
        <GlobalResults entries={entries} isSearching={isSearching} onOpen={(entry) => void openEntry(entry)} />
      )}
    </>
  );
}
