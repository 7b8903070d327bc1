import { onAppEvent } from '../core/events';
import { toastRefusal } from '../chats/refusals';

/** Tells whoever has changed a setting that it stands as before, and why. */
export function registerSettings(): void {
  onAppEvent('chat-setting-refused', ({ error }) => toastRefusal('Настройка не сохранена', error));
}
