import type { Message } from '../../core/records/message';
import type { MenuAction } from '../../ui/menu/context-menu-items';

/**
 * What a message can ask of the screen around it. A screen passes the same object to all its messages and never
 * replaces it, so no message renders again because of it. Each function reads the present state when it is called. A
 * missing function means that the action does not exist.
 */
export interface RowActions {
  /** The buttons beside the message under the mouse. */
  quickActionsOf?: (msg: Message) => readonly MenuAction[];
  /** The action of a swipe to the side, if the message has one. */
  swipeActionOf?: (msg: Message) => (() => void) | undefined;
  /** The action of a double tap, if the user has not switched it off. */
  doubleTapActionOf?: (msg: Message) => (() => void) | undefined;
  /** Opens the menu at a point of the window. */
  onContext?: (msg: Message, x: number, y: number) => void;
  onSelect?: (messageId: string) => void;
  onReact?: (messageId: string, emoji: string) => void;
  onRetry?: (msg: Message) => void;
  onCancel?: (msg: Message) => void;
  /** Shows who has read the user's own message. */
  onSeenBy?: (msg: Message) => void;
  onScrollToReply?: (messageId: string) => void;
  onForwardNameClick?: (userId: string) => void;
  onSenderChannelClick?: () => void;
}

/** For messages that can only be read. */
export const NO_ACTIONS: RowActions = {};
