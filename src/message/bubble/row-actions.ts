import type { Message } from '../../core/records/message';
import type { MenuAction } from '../../ui/menu/context-menu-items';

/**
 * What a message asks of the screen around it. A screen gives all its messages one object that never changes: each
 * entry finds out what holds when it is asked, and no message is drawn again for it. What is missing does nothing.
 */
export interface RowActions {
  /** The buttons beside the message under the mouse. */
  quickActionsOf?: (msg: Message) => readonly MenuAction[];
  /** What a swipe to the side does, if the message allows it. */
  swipeActionOf?: (msg: Message) => (() => void) | undefined;
  /** What two taps do, if the user wants them to do anything. */
  doubleTapActionOf?: (msg: Message) => (() => void) | undefined;
  /** Opens the menu at a point of the window. */
  onContext?: (msg: Message, x: number, y: number) => void;
  onSelect?: (messageId: string) => void;
  onReact?: (messageId: string, emoji: string) => void;
  onRetry?: (msg: Message) => void;
  onCancel?: (msg: Message) => void;
  /** Tells who has read an own message. */
  onSeenBy?: (msg: Message) => void;
  onScrollToReply?: (messageId: string) => void;
  onForwardNameClick?: (userId: string) => void;
  onSenderChannelClick?: () => void;
}

/** For messages that are only looked at. */
export const NO_ACTIONS: RowActions = {};
