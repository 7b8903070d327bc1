import { useEffect } from 'react';
import { useChatStore } from '../../core/stores/chat-store';
import type { ConversationView } from '../view/conversation-view';

/** New messages count as unread when the reader of the open chat cannot see them. */
export function useNewsInSight({ scroller, comments, dates }: ConversationView): void {
  useEffect(() => {
    const tell = () => {
      const isElsewhere = comments.state.getState().postId !== null || dates.state.getState().range !== null;
      const seesNewMessages = scroller.state.getState().isAtBottom && !isElsewhere;
      if (useChatStore.getState().seesNewMessages !== seesNewMessages) useChatStore.setState({ seesNewMessages });
    };
    const stops = [scroller.state, comments.state, dates.state].map((state) => state.subscribe(tell));
    tell();
    return () => {
      for (const stop of stops) stop();
      useChatStore.setState({ seesNewMessages: true });
    };
  }, [scroller, comments, dates]);
}
