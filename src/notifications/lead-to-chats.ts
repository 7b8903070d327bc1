import { emitAppEvent } from '../core/events';
import { closeCovers } from '../ui/layers/covers';

/**
 * Opens the chat list for an alert or a notice, and closes what lies over it. They appear above every page, so where something
 * unsaved would be lost, the user stays and sees them there.
 */
export function leadToChats(): void {
  if (closeCovers()) emitAppEvent('chat-open-home');
}
