import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { isNumericId } from '../../core/text/ids';
import type { IconName } from '../../ui/look/TCIcon';
import type { ConversationView } from '../view/conversation-view';

/**
 * An action for a message. Its place in `actions/index.ts` is its place in the message menu. The optional fields add
 * the action to other places, such as the selection.
 */
export interface MessageAction {
  /** Comes from `MESSAGE_MENU`. People hide menu items by these labels. */
  label: string | ((context: MessageContext) => string);
  icon: IconName;
  isOffered: (context: MessageContext) => boolean;
  run: (context: MessageContext) => void;
  /** Stands in the submenu "Ещё действия", because it is rarely needed. */
  isAdvanced?: boolean;
  /** Destroys something. */
  isDanger?: boolean;
  /** Has a button beside the message while the mouse is over it. */
  isQuick?: boolean;
  /** Adds a button for all selected messages. */
  forSelection?: SelectionAction;
}

/** Whether the service has the message. Others can only see changes to such messages. */
export const isStored = ({ id, localOnly }: Message): boolean => !localOnly && isNumericId(id);

interface SelectionAction {
  label: string | ((context: SelectionContext) => string);
  icon: IconName;
  isDanger?: boolean;
  /** Always enabled when this is missing. */
  isEnabled?: (context: SelectionContext) => boolean;
  run: (context: SelectionContext) => void;
}

/** What an action can read of the open chat. To open or change something there, the action uses the view. */
export interface ActionPlace {
  view: ConversationView;
  /** Includes the user's role, the rights and the pinned messages. */
  chat: Chat;
  /** Whether the comments on a post are on screen. */
  isThreadOpen: boolean;
}

export interface MessageContext extends ActionPlace {
  message: Message;
  /** The text or the caption of the message. Empty if it could not be decrypted. */
  text: string;
  /** The part of the text that the user has marked. */
  markedText: string;
}

export interface SelectionContext extends ActionPlace {
  messages: readonly Message[];
}
