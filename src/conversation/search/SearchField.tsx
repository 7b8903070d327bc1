import type { KeyboardEventHandler } from 'react';
import { TCIcon } from '../../ui/look/TCIcon';
import { useConversationState } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';

interface SearchFieldProps {
  view: ConversationView;
  onKeyDown?: KeyboardEventHandler;
}

/** The input of the search in the chat. It works even before the rest of the search bar has loaded. */
export function SearchField({ view: { state }, onKeyDown }: SearchFieldProps) {
  const query = useConversationState(state, ({ searchQuery }) => searchQuery);
  return (
    <>
      <TCIcon name="search" size={18} />
      <input
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the user has opened the field to type
        autoFocus
        type="text"
        enterKeyHint="search"
        aria-label="Поиск в чате"
        placeholder="Поиск в чате…"
        value={query}
        onChange={({ target }) => state.setState({ searchQuery: target.value })}
        onKeyDown={onKeyDown}
      />
    </>
  );
}
