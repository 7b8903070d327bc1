import { onAccountReset } from '../core/session';
import { localKeys, storeLocalValue } from '../platform/local-storage';

/** Stored data about the user's messages: transcripts, video positions and link previews. */
const REMEMBERED = ['voice-stt:', 'chat:video-position:', 'chat:link-preview-cache:'];

export function registerMessages(): void {
  onAccountReset(() => {
    for (const key of REMEMBERED.flatMap(localKeys)) storeLocalValue(key, null);
  });
}
