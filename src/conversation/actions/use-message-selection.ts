import { useEffect } from 'react';
import type { Message } from '../../core/records/message';
import { useBackHandler } from '../../ui/hooks/use-back-handler';
import { type ConversationStore, useConversationState } from '../view/conversation-state';

/** The selected messages, or null when the user is not selecting. Deleted messages leave the selection. */
export function useMessageSelection(state: ConversationStore, messages: readonly Message[]): Message[] | null {
  const selectedIds = useConversationState(state, (current) => current.selectedIds);
  const selected = selectedIds && messages.filter(({ id }) => selectedIds.has(id));
  const hasLost = selected !== null && selected.length < (selectedIds?.size ?? 0);

  useEffect(() => {
    if (!hasLost) return;
    const loadedIds = new Set(messages.map(({ id }) => id));
    const left = new Set([...(state.getState().selectedIds ?? [])].filter((id) => loadedIds.has(id)));
    state.setState({ selectedIds: left.size > 0 ? left : null });
  }, [state, messages, hasLost]);

  useBackHandler(() => state.setState({ selectedIds: null }), { layer: 'pane', enabled: selectedIds !== null });
  return selected;
}
