import { emitAppEvent } from '../core/events';
import { closeCovers } from '../ui/layers/covers';

/**
 * Opens the chat list for a pressed notice, and closes what lies over it. The notice appears above every page, so where something
 * unsaved would be lost, the user stays and sees it there.
 */
export function leadToChats(): void {
  if (closeCovers()) emitAppEvent('chat-open-home');
}
