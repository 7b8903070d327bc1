import type { KeyboardEventHandler } from 'react';
import { TCIcon } from '../../ui/look/TCIcon';
import { useConversationState } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';

interface SearchFieldProps {
  view: ConversationView;
  onKeyDown?: KeyboardEventHandler;
}

/** Takes the words of the search in the chat, also before the rest of its bar is there. */
export function SearchField({ view: { state }, onKeyDown }: SearchFieldProps) {
  const query = useConversationState(state, ({ searchQuery }) => searchQuery);
  return (
    <>
      <TCIcon name="search" size={18} />
      <input
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- it was opened for typing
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
