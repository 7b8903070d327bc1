/*
 * Turns one press into the next step of a friendship. `before` is the status the user saw, and it
 * decides the question, the request, the failure text and the change in the friend count. After
 * the step the status is read again, then the cached count is adjusted and an event tells the rest
 * of the app. A refusal ends in a toast and a new read instead.
 */
import { type FriendStatus, friendsApi } from '../../contacts/friends/friends-api';
import { toastRefusal } from '../../ui/layers/refusals';
import { queryClient, readAnew } from '../../core/api/query-client';
import { emitAppEvent } from '../../core/events';
import { confirmAction } from '../../ui/layers/confirm-action';
import { peerProfileKey } from '../load-peer-profile';
import type { PeerProfile } from '../read-peer-profile';
import { deleteFriendRequestNotice, sendFriendRequestNotice } from './friend-request-notice';
import { type Friendship, friendshipKey, readFriendship } from './use-peer-friend-status';

/** Makes the next step: sends, withdraws or accepts a request, or ends the friendship. */
export async function toggleFriendship(userId: string, before: Friendship): Promise<void> {
  // Sending or accepting a request goes ahead without a question.
  const endsSomething = before.status === 'accepted' || (before.status === 'pending' && before.initiatedByMe);
  if (endsSomething && !(await confirmAction('Удалить контакт или отменить заявку в друзья?'))) return;
  try {
    const changed = await takeStep(userId, before);
    // The step has already succeeded here. If this read fails, the answer of the step is used, so
    // that a done change is not reported as a failure.
    const after = await readFriendship(userId).catch(() => changed);
    countFriends(userId, before.status, after.status);
    emitAppEvent('chat-friend-status-change', { peerId: userId, ...after });
  } catch (error) {
    toastRefusal(describeFailure(before), error);
    // The other person may have changed it since, and the same press would fail again.
    await readAnew(friendshipKey(userId));
  }
}

function describeFailure({ status, initiatedByMe }: Friendship): string {
  if (status === 'none') return 'Не удалось отправить заявку';
  if (status === 'accepted') return 'Не удалось удалить из друзей';
  return initiatedByMe ? 'Не удалось отменить заявку' : 'Не удалось принять заявку';
}

async function takeStep(userId: string, { status, initiatedByMe }: Friendship): Promise<Friendship> {
  if (status === 'none') {
    const asked = await friendsApi.addFriend(userId);
    // The notice belongs to an open request, so any other answer sends none.
    if (asked.status === 'pending') sendFriendRequestNotice(userId);
    return { status: asked.status, initiatedByMe: true };
  }
  if (status === 'pending' && !initiatedByMe) {
    const accepted = await friendsApi.acceptFriend(userId);
    return { status: accepted.status, initiatedByMe: false };
  }
  const removed = await friendsApi.removeFriend(userId);
  // Not awaited, because the deletion first waits for a notice that is still being sent, and the
  // button should not wait with it.
  if (status === 'pending') void deleteFriendRequestNotice(userId);
  return { status: removed.status, initiatedByMe: false };
}

/** Updates the number beside "Друзья" at once. */
function countFriends(userId: string, before: FriendStatus, after: FriendStatus): void {
  // Becoming accepted gives 1 - 0 = 1, and ending an accepted friendship gives 0 - 1 = -1. Going
  // from none to pending or back gives 0.
  const change = Number(after === 'accepted') - Number(before === 'accepted');
  if (change === 0) return;
  queryClient.setQueryData<PeerProfile>(peerProfileKey(userId), (profile) => {
    if (profile?.friendCount === undefined) return profile;
    return { ...profile, friendCount: Math.max(0, profile.friendCount + change) };
  });
}
