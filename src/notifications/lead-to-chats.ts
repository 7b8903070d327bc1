import { emitAppEvent } from '../core/events';
import { hasUnsavedText } from '../ui/layers/covers';

/**
 * Opens the chat list for an alert or a notice. These appear above every page, so the user also sees them where something
 * unsaved would be lost, and stays there.
 */
export function leadToChats(): void {
  if (!hasUnsavedText()) emitAppEvent('chat-open-home');
}
