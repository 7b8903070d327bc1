import { listStoredAccounts } from '../core/account/stored-accounts';
import { localKeys, storeLocalValue } from '../platform/browser/local-storage';
import { getLastAccountId } from './last-account';

/**
 * How the keys in local storage begin under which the app remembers something of its user: whom they know, what they
 * have used and seen, what waits for them. A new key of that kind needs a line here, because the code that owns it may
 * load too late to delete it. What has to wait for its user is not among them: it is sealed.
 */
const PERSONAL = [
  'chat-missed-calls',
  'chat-pending-composer-share:',
  'chat-pending-notes-target',
  'chat-pending-route',
  'chat-pending-share',
  'chat-recent-emoji',
  'chat-recent-reactions',
  'chat-topic:',
  'chat:banner-plan:',
  'chat:birthdays:',
  'chat:broadcasts:',
  'chat:folders-cache:',
  'chat:link-preview-cache:',
  'chat:recent-stickers:',
  'chat:send-failure-reports:',
  'chat:stories',
  'chat:story-authors',
  'chat:upload-log:',
  'chat:video-position:',
  'voice-stt:',
];

/** The same for records under the id of their user. They stay while a phone remembers the account. */
const OWNED = ['chat-seen-ahead:', 'chat-seen-in-topic:', 'chat:user-profile-cache:', 'friendreq-notice:'];

export function forgetPersonalValues(leftUserId: string | null): void {
  // A page may end long after the next user has come. By then, the values without an owner are theirs.
  const personal = (getLastAccountId() ?? leftUserId) === leftUserId ? PERSONAL : [];
  const isRemembered = listStoredAccounts().some(({ id }) => id === leftUserId);
  const owned = isRemembered ? [] : OWNED.map((start) => `${start}${leftUserId}:`);
  for (const key of [...personal, ...owned].flatMap(localKeys)) storeLocalValue(key, null);
}
