/** Decides which actions a message allows at this moment. */

import type { Message } from '../../core/records/message';
import { isUnreadable } from '../../core/secret/cipher';
import { findAgain, findChat } from '../../core/stores/chat-store';
import type { ContextMenuItem, MenuAction } from '../../ui/menu/context-menu-items';
import type { ConversationView } from '../view/conversation-view';
import { MESSAGE_ACTIONS, SWIPE_ACTION } from './index';
import type { ActionPlace, MessageAction, MessageContext, SelectionContext } from './message-action';

export function menuItemsOf(view: ConversationView, message: Message): ContextMenuItem[] {
  const context = contextOf(view, message);
  return MESSAGE_ACTIONS.flatMap<ContextMenuItem>((action) =>
    action === 'divider' ? { divider: true } : offer(action, context),
  );
}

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
  return ACTIONS.flatMap(({ forSelection }) => forSelection ?? []).map(({ label, icon, isDanger, isEnabled, run }) => ({
    label: typeof label === 'string' ? label : label(context),
    icon,
    danger: isDanger,
    disabled: messages.length === 0 || isEnabled?.(context) === false,
    onClick: () => run(context),
  }));
}

const ACTIONS = MESSAGE_ACTIONS.filter((action) => action !== 'divider');

/** The action as a menu item. Empty where the message does not allow the action. */
function offer(action: MessageAction, context: MessageContext | undefined): MenuAction[] {
  if (!context || !action.isOffered(context)) return [];
  const { label, icon, isAdvanced, isDanger, run } = action;
  return [
    {
      label: typeof label === 'string' ? label : label(context),
      icon,
      advanced: isAdvanced,
      danger: isDanger,
      onClick: () => run(upToDate(context)),
    },
  ];
}

/** While a menu is open, its message may be sent, or edited on another device. */
function upToDate(context: MessageContext): MessageContext {
  const message = findAgain(context.chat.id, context.message.id);
  return message ? { ...context, message, text: textOf(message) } : context;
}

function contextOf(view: ConversationView, message: Message): MessageContext | undefined {
  const place = placeOf(view);
  if (!place) return undefined;
  const marked = window.getSelection()?.toString().trim() ?? '';
  const isMarked = !isUnreadable(message) && message.text.includes(marked);
  return { ...place, message, text: textOf(message), markedText: isMarked ? marked : '' };
}

const textOf = (message: Message): string =>
  isUnreadable(message) ? '' : (message.text || message.caption || '').trim();

/** Undefined when the chat no longer exists. */
function placeOf(view: ConversationView): ActionPlace | undefined {
  const chat = findChat(view.chatId);
  const isThreadOpen = view.comments.state.getState().postId !== null;
  return chat && { view, chat, isThreadOpen };
}
