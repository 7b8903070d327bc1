import { useEffect } from 'react';
import { loadSettings } from '../core/api/save-settings';
import { onAppEvent } from '../core/events';

/** Shows the changes of other pages and devices, at the start and whenever the user returns. */
export function useFreshCustomization(): void {
  useEffect(() => {
    const refresh = () =>
      void loadSettings().catch(() => {
        // Without a network the known settings stay.
      });
    refresh();
    return onAppEvent('chat-app-resume', refresh);
  }, []);
}
