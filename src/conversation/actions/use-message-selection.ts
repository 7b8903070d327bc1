import { useLayoutEffect } from 'react';
import type { Message } from '../../core/records/message';
import { useBackHandler } from '../../ui/hooks/use-back-handler';
import { type ConversationStore, useConversationState } from '../view/conversation-state';

/** The selected messages, or null when the user is not selecting. Deleted messages leave the selection. */
export function useMessageSelection(state: ConversationStore, messages: readonly Message[]): Message[] | null {
  const selectedIds = useConversationState(state, (current) => current.selectedIds);
  // A message that was only being sent has another id by now.
  const selected =
    selectedIds && messages.filter(({ id, clientId }) => selectedIds.has(id) || selectedIds.has(clientId ?? id));
  const isChanged = selected?.length !== selectedIds?.size || selected?.some(({ id }) => !selectedIds?.has(id));

  useLayoutEffect(() => {
    if (!selected || !isChanged) return;
    state.setState({ selectedIds: selected.length > 0 ? new Set(selected.map(({ id }) => id)) : null });
  }, [state, selected, isChanged]);

  useBackHandler(() => state.setState({ selectedIds: null }), { layer: 'pane', enabled: selectedIds !== null });
  return selected;
}
