import { onAccountReset } from '../core/session';
import { localKeys, storeLocalValue } from '../platform/local-storage';
import { forgetLinkPreviews } from './bodies/link-preview-cache';

/** What this device remembers of an account's media, one record each: what was said, and where a film was left. */
const REMEMBERED = ['voice-stt:', 'chat:video-position:'];

export function registerMessages(): void {
  onAccountReset(() => {
    forgetLinkPreviews();
    for (const key of REMEMBERED.flatMap(localKeys)) storeLocalValue(key, null);
  });
}
