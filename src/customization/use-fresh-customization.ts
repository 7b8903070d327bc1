import { useEffect } from 'react';
import { saveSettings } from '../core/api/save-settings';
import { onAppEvent } from '../core/events';
import { askSettings } from '../core/stores/settings-store';

/**
 * Loads the changes of other pages and devices, at the start and whenever the user returns. Every change on this page
 * saves the whole block and would otherwise undo them.
 */
export function useFreshCustomization(): void {
  useEffect(() => {
    let isOver = false;
    const refresh = async () => {
      const take = askSettings();
      // An empty change: the answer has all settings, with the saves before it.
      const settings = await saveSettings({});
      if (!isOver && settings.extendedSettings) take(settings);
    };
    // Without a network the known settings stay.
    const handleReturn = () => void refresh().catch(() => {});
    handleReturn();
    const stopListening = onAppEvent('chat-app-resume', handleReturn);
    return () => {
      isOver = true;
      stopListening();
    };
  }, []);
}
