import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { onAppEvent } from '../../core/events';
import type { ConversationView } from '../view/conversation-view';
import { closeComments, endJump, jumpToMessage, type MessageNavigation } from './jump-to-message';

/** How long an opening chat waits for the requested message. After that it shows its newest messages. */
const LONGEST_WAIT_MS = 1000;

/** Shows messages that other parts of the app ask for. */
export function useMessageNavigation(view: ConversationView, navigation: MessageNavigation | null | undefined): void {
  const { chatId, history, scroller } = view;
  const historyReady = useStore(history.state, (state) => state.historyReady);
  const request = navigation?.chatId === chatId ? navigation : null;
  const handledId = useRef<number>(undefined);

  const showAtOnce = useEffectEvent(() => {
    if (!request) return true;
    const isShown = scroller.showMessage(request.messageId);
    // The message is shown before the history is ready. Without this note, the reader would be taken back there later.
    if (isShown) handledId.current = request.requestId;
    return isShown;
  });
  useLayoutEffect(() => {
    if (showAtOnce()) return;
    scroller.state.setState({ isReady: false });
    const timer = setTimeout(() => scroller.state.setState({ isReady: true }), LONGEST_WAIT_MS);
    return () => clearTimeout(timer);
  }, [scroller]);

  useEffect(() => {
    if (!request || !historyReady || request.requestId === handledId.current) return;
    handledId.current = request.requestId;
    void jumpToMessage(view, request.messageId).then(() => scroller.state.setState({ isReady: true }));
  }, [view, scroller, request, historyReady]);

  useEffect(() => onAppEvent('chat-show-message', ({ messageId }) => void jumpToMessage(view, messageId)), [view]);
  useEffect(() => () => endJump(view), [view]);

  useEffect(
    () =>
      onAppEvent('chat-show-newest', (request) => {
        if (request.chatId !== chatId) return;
        closeComments(view);
        view.dates.clear();
        // The posts return to their former place first.
        setTimeout(() => scroller.goTo(0));
      }),
    [view, chatId, scroller],
  );
}
