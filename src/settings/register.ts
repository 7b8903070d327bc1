import { onAppEvent } from '../core/events';
import { toastRefusal } from '../ui/layers/refusals';

/** Tells the user when a setting could not be saved, and why. */
export function registerSettings(): void {
  onAppEvent('chat-setting-refused', ({ error }) => toastRefusal('Настройка не сохранена', error));
}
