/*
 * Connects the props of the header to the state of one conversation view. Selectors pick single
 * values out of that state and the callbacks write back to it, so a press on a button returns as a
 * changed prop. While comments are open, the status lines, the back action and the date button
 * differ from those of the chat itself.
 */
import { memo, type MouseEvent, type ReactNode } from 'react';
import { useStore } from 'zustand';
import { isChatOfTwo, useIsCallBlocked } from '../../calls/start-call';
import type { Chat } from '../../core/records/chat';
import { menuPointBelow } from '../../ui/menu/context-menu-position';
import { closeComments } from '../scroll/jump-to-message';
import type { ConversationView } from '../view/conversation-view';
import { toggleOverlay, toggleSearch, useConversationState } from '../view/conversation-state';
import { beginCall } from './begin-call';
import { ConversationHeader } from './ConversationHeader';
import { useStatusLines } from './use-status-lines';

interface OpenChatHeaderProps {
  view: ConversationView;
  chat: Chat;
  isThreadOpen: boolean;
  onBack: () => void;
  onOpenProfile?: () => void;
  /** Further parts of the header, below the bar. */
  children?: ReactNode;
}

/** The header with the present state of the open chat. */
export const OpenChatHeader = memo(function OpenChatHeader(props: OpenChatHeaderProps) {
  const { view, chat, isThreadOpen, onBack } = props;
  // Null means that no selection is going on, and exitSelectMode below sets it back to null.
  const selectedMsgs = useConversationState(view.state, ({ selectedIds }) => selectedIds);
  const lines = useStatusLines(view, chat);
  // useStatusLines runs in both cases, since a hook must not be called conditionally. With
  // comments open its result is simply not used.
  const { baseStatusLine, actionStatusLine } = isThreadOpen ? COMMENTS : lines;
  // The overlay is a single slot, so the menu and the date panel cannot be open together: setting
  // one kind replaces the other.
  const isMenuOpen = useConversationState(view.state, ({ overlay }) => overlay?.kind === 'header-menu');
  const isDatesOpen = useConversationState(view.state, ({ overlay }) => overlay?.kind === 'dates');
  const isSearchOpen = useConversationState(view.state, (state) => state.isSearchOpen);
  const dateFilter = useStore(view.dates.state, ({ range }) => range);
  const isCallBlocked = useIsCallBlocked(chat);
  // The point is taken from the button at the moment of the press. If another overlay is showing,
  // isMenuOpen is false and the menu takes its place.
  const toggleMenu = ({ currentTarget }: MouseEvent) =>
    view.state.setState({
      overlay: isMenuOpen ? null : { kind: 'header-menu', point: menuPointBelow(currentTarget) },
    });
  return (
    <ConversationHeader
      chat={chat}
      baseStatusLine={baseStatusLine}
      actionStatusLine={actionStatusLine}
      isInsideChat={isThreadOpen}
      selectedMsgs={selectedMsgs}
      exitSelectMode={() => view.state.setState({ selectedIds: null })}
      onBack={isThreadOpen ? () => closeComments(view) : onBack}
      onOpenProfile={props.onOpenProfile}
      beginCall={isChatOfTwo(chat) ? (kind) => void beginCall(chat, kind) : undefined}
      callBusy={isCallBlocked}
      toggleSearch={() => toggleSearch(view.state)}
      searchOpen={isSearchOpen}
      toggleDateJump={isThreadOpen ? undefined : () => toggleOverlay(view.state, { kind: 'dates' })}
      dateJumpOpen={isDatesOpen}
      dateFilter={dateFilter}
      toggleHeaderMenu={toggleMenu}
      headerMenuOpen={isMenuOpen}
    >
      {props.children}
    </ConversationHeader>
  );
});

/**
 * Declared below the component that uses it, which works because the component body runs only
 * after the whole module has been evaluated.
 */
const COMMENTS = { baseStatusLine: { text: 'Комментарии' }, actionStatusLine: null };
