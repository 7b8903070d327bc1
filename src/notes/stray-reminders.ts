import { listStoredAccounts } from '../core/account/stored-accounts';
import { getRememberedUserId } from '../core/stores/signed-in-user';
import { cancelLocalNotifications, listPendingNotifications } from '../platform/phone/local-notifications';
import { useNotesStore } from './saving/notes-store';

/**
 * Withdraws the reminders that an earlier page has left on the phone, and that must not ring any more: their account is
 * signed out here, or another device has deleted them.
 */
export async function withdrawStrayReminders(): Promise<void> {
  const pending = await listPendingNotifications().catch(() => []);
  const ownId = getRememberedUserId();
  const accountIds = listStoredAccounts().map(({ id }) => id);
  const { hasMore, loadError, reminders } = useNotesStore.getState();
  const areNotesLoaded = !hasMore && loadError === null;
  const isStray = ({ type, recipientUserId, reminderId }: Record<string, unknown>) => {
    if (type !== 'reminder' || !recipientUserId) return false;
    if (recipientUserId !== ownId) return !accountIds.includes(String(recipientUserId));
    return areNotesLoaded && !reminders.some(({ id }) => id === reminderId);
  };
  await cancelLocalNotifications(pending.filter(({ extra }) => isStray(extra)).map(({ id }) => id)).catch(() => {
    // The next start tries again.
  });
}
