/** Decides which actions a message allows at this moment. */

import type { Message } from '../../core/records/message';
import { isUnreadable } from '../../core/secret/cipher';
import { findAgain, findChat } from '../../core/stores/chat-store';
import type { ContextMenuItem, MenuAction } from '../../ui/menu/context-menu-items';
import type { ConversationView } from '../view/conversation-view';
import { withChannelSender } from '../view/message-groups';
import { MESSAGE_ACTIONS, SWIPE_ACTION } from './index';
import type { ActionPlace, MessageAction, MessageContext, SelectionContext } from './message-action';

/**
 * Dividers are kept even where no action of their group is offered.
 */
export function menuItemsOf(view: ConversationView, message: Message): ContextMenuItem[] {
  const context = contextOf(view, message);
  return MESSAGE_ACTIONS.flatMap<ContextMenuItem>((action) =>
    action === 'divider' ? { divider: true } : offer(action, context),
  );
}

/**
 * Applies the same `isOffered` check as the menu, so a button beside the message doesn't appear
 * for an action that the menu would withhold.
 */
export function quickActionsOf(view: ConversationView, message: Message): MenuAction[] {
  const context = contextOf(view, message);
  return ACTIONS.filter(({ isQuick }) => isQuick).flatMap((action) => offer(action, context));
}

/** Nothing while the user selects messages: then a moving finger selects or scrolls. */
export const swipeActionOf = (view: ConversationView, message: Message): (() => void) | undefined =>
  view.state.getState().selectedIds ? undefined : offer(SWIPE_ACTION, contextOf(view, message))[0]?.onClick;

/** The actions for several messages at once. */
export function selectionActionsOf(view: ConversationView, messages: readonly Message[]): MenuAction[] {
  const place = placeOf(view);
  if (!place) return [];
  const context: SelectionContext = { ...place, messages };
  // Unlike in the menu, an action that can't run stays in the list and is disabled. That happens
  // with no messages, or when `isEnabled` returns false; a missing `isEnabled` gives undefined and
  // leaves it enabled.
  return ACTIONS.flatMap(({ forSelection }) => forSelection ?? []).map(({ label, icon, isDanger, isEnabled, run }) => ({
    label: typeof label === 'string' ? label : label(context),
    icon,
    danger: isDanger,
    disabled: messages.length === 0 || isEnabled?.(context) === false,
    onClick: () => run(context),
  }));
}

/**
 * The actions without the dividers, for places that have no groups. It keeps the order of the
 * menu.
 */
const ACTIONS = MESSAGE_ACTIONS.filter((action) => action !== 'divider');

/** The action as a menu item. Empty where the message does not allow the action. */
function offer(action: MessageAction, context: MessageContext | undefined): MenuAction[] {
  // A missing context means that the chat is gone, and then nothing is offered.
  if (!context || !action.isOffered(context)) return [];
  const { label, icon, isAdvanced, isDanger, run } = action;
  return [
    {
      label: typeof label === 'string' ? label : label(context),
      icon,
      advanced: isAdvanced,
      danger: isDanger,
      // The context is renewed at the click and not when the item is built, so the action works
      // with the message as it is then.
      onClick: () => run(upToDate(context)),
    },
  ];
}

/** While a menu is open, its message may be sent, or edited on another device. */
function upToDate(context: MessageContext): MessageContext {
  const { chat, isThreadOpen, markedText } = context;
  const message = findAgain(chat.id, context.message.id);
  // Only the message and its texts are renewed; the chat and the view stay those of the opened
  // menu. If the message can't be found, the action runs with the old context.
  return message ? { ...context, ...textsOf(withChannelSender(message, chat, isThreadOpen), markedText) } : context;
}

function contextOf(view: ConversationView, message: Message): MessageContext | undefined {
  const place = placeOf(view);
  // The marked text is read while the context is built, so a selection that is lost later, for
  // instance by a click in the menu, still counts.
  return place && { ...place, ...textsOf(message, window.getSelection()?.toString().trim()) };
}

function textsOf(message: Message, marked = ''): Pick<MessageContext, 'message' | 'text' | 'markedText'> {
  // With empty texts, actions that need text are not offered, and the failure text of decryption
  // doesn't pass for content.
  if (isUnreadable(message)) return { message, text: '', markedText: '' };
  const text = (message.text || message.caption || '').trim();
  // The browser's selection may lie anywhere on the page, so it counts only if the message text
  // contains it whole. In 'see you at noon', 'at noon' is kept and 'at noon, Anna' becomes empty.
  return { message, text, markedText: message.text.includes(marked) ? marked : '' };
}

/** Undefined when the chat no longer exists. */
function placeOf(view: ConversationView): ActionPlace | undefined {
  const chat = findChat(view.chatId);
  // Any post id means open comments; only null means that none are shown.
  const isThreadOpen = view.comments.state.getState().postId !== null;
  return chat && { view, chat, isThreadOpen };
}
