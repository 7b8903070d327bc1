/*
 * Keeps two values in the chat store in step with the open conversation: whether its newest
 * messages are in sight, and which topic is shown. Being at the bottom is not enough while
 * comments, a date range or something covering the panes hides them.
 */
import { useEffect } from 'react';
import { arePanesCovered, onPanesCovered } from '../../calls/panes-in-sight';
import { useChatStore } from '../../core/stores/chat-store';
import type { ConversationView } from '../view/conversation-view';

/** New messages count as unread when the reader of the open chat cannot see them. */
export function useNewsInSight({ scroller, comments, dates, history }: ConversationView): void {
  useEffect(() => {
    const tell = () => {
      const isElsewhere = comments.state.getState().postId !== null || dates.state.getState().range !== null;
      const isHidden = isElsewhere || arePanesCovered();
      const seesNewMessages = scroller.state.getState().isAtBottom && !isHidden;
      const { topicId: shownTopicId } = history.state.getState();
      const before = useChatStore.getState();
      // Scroller and history states change often, so the store is written only when a value
      // differs.
      if (before.seesNewMessages !== seesNewMessages || before.shownTopicId !== shownTopicId) {
        useChatStore.setState({ seesNewMessages, shownTopicId });
      }
    };
    const states = [scroller.state, comments.state, dates.state, history.state];
    const stops = [onPanesCovered(tell), ...states.map((state) => state.subscribe(tell))];
    // Subscriptions report only later changes, so the first state is told here.
    tell();
    return () => {
      for (const stop of stops) stop();
      useChatStore.setState({ seesNewMessages: true, shownTopicId: null });
    };
  }, [scroller, comments, dates, history]);
}
