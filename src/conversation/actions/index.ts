import { copyText } from './copy-text';
import { edit } from './edit';
import type { MessageAction } from './message-action';
import { reply } from './reply';
import { select } from './select';

/**
 * Everything that can be done with a message, in the order of its menu. The buttons beside a message and below a
 * selection keep this order too. A 'divider' parts groups of the menu.
 */
export const MESSAGE_ACTIONS: readonly (MessageAction | 'divider')[] = [reply, edit, copyText, select];

/** What swiping a message aside does. */
export const SWIPE_ACTION = reply;
