import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import type { Settings } from '../../core/records/user';
import { isNumericId } from '../../core/text/ids';
import type { IconName } from '../../ui/look/TCIcon';
import type { ConversationView } from '../view/conversation-view';

/**
 * One thing that can be done with a message. Its place in `actions/index.ts` is its place in the message menu; the
 * optional parts bring it to the other places where messages are acted on.
 */
export interface MessageAction {
  /** From `MESSAGE_MENU`, by which people can hide it. */
  label: string | ((context: MessageContext) => string);
  icon: IconName;
  isOffered: (context: MessageContext) => boolean;
  run: (context: MessageContext) => void;
  /** Rarely needed: stands in the submenu "Ещё действия". */
  isAdvanced?: boolean;
  /** Destroys something. */
  isDanger?: boolean;
  /** Has a button beside the message under the mouse. */
  isQuick?: boolean;
  /** What it does with all selected messages, by a button below them. */
  forSelection?: SelectionAction;
}

/** Whether the service knows a message, so that others can see what is done with it. */
export const isStored = ({ id, localOnly }: Message): boolean => !localOnly && isNumericId(id);

export interface SelectionAction {
  label: string | ((context: SelectionContext) => string);
  icon: IconName;
  isDanger?: boolean;
  /** Always, when nothing is said. */
  isEnabled?: (context: SelectionContext) => boolean;
  run: (context: SelectionContext) => void;
}

/** What an action can know of the open chat. What it opens or changes there goes through the view. */
export interface ActionPlace {
  view: ConversationView;
  /** With the user's role, the rights and the pinned messages. */
  chat: Chat;
  /** The comments on a post are on screen. */
  isThreadOpen: boolean;
  settings: Settings | null;
}

export interface MessageContext extends ActionPlace {
  message: Message;
  /** What the message says, be it its text or its caption. */
  text: string;
  /** The part of its text that the user has marked. */
  markedText: string;
}

export interface SelectionContext extends ActionPlace {
  messages: readonly Message[];
}
