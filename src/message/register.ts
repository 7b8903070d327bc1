import { onAccountReset } from '../core/session';
import { localKeys, storeLocalValue } from '../platform/local-storage';

/** What this device remembers of an account's messages: what was said, where a film was left, what links lead to. */
const REMEMBERED = ['voice-stt:', 'chat:video-position:', 'chat:link-preview-cache:'];

export function registerMessages(): void {
  onAccountReset(() => {
    for (const key of REMEMBERED.flatMap(localKeys)) storeLocalValue(key, null);
  });
}
