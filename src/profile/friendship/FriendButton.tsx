/*
 * Draws one button from the friendship query and hands a press to `toggleFriendship`. The new
 * status does not come back as a return value: `toggleFriendship` emits an event,
 * `usePeerFriendStatus` writes it into the cache, and the button is drawn again from there.
 */
import { useState } from 'react';
import { Btn, type BtnLook } from '../../ui/controls/Btn';
import type { IconName } from '../../ui/look/TCIcon';
import { toggleFriendship } from './friendship-actions';
import { type Friendship, usePeerFriendStatus } from './use-peer-friend-status';
import styles from '../Profile.module.css';

interface FriendLook {
  label: string;
  icon: IconName;
  variant: BtnLook['variant'];
}

/** Shows whether a person is a friend. A press makes the next step of the friendship. */
export function FriendButton({ userId }: { userId: string }) {
  const [isBusy, setIsBusy] = useState(false);
  const { data, isFetching, isLoadingError, refetch } = usePeerFriendStatus(userId);
  // Only a failed first load counts. If a later refresh fails, the status that is already known
  // stays on the button.
  const hasFailed = isLoadingError && !isFetching;
  const { label, icon, variant } = lookOf(data, hasFailed);

  const handleClick = async () => {
    // Without data there is no status to act on, so the press repeats the check instead.
    if (!data) return void refetch();
    setIsBusy(true);
    // The button is locked during the confirmation question too, so a second press cannot start
    // another step.
    await toggleFriendship(userId, data);
    setIsBusy(false);
  };
  return (
    <Btn
      size="sm"
      variant={variant}
      icon={icon}
      className={hasFailed ? styles.danger : undefined}
      disabled={isBusy || (!data && isFetching)}
      aria-busy={isBusy}
      onClick={() => void handleClick()}
    >
      {isBusy ? '...' : label}
    </Btn>
  );
}

function lookOf(friendship: Friendship | undefined, hasFailed: boolean): FriendLook {
  if (hasFailed) return { label: 'Повторить проверку дружбы', icon: 'users', variant: 'secondary' };
  if (!friendship) return { label: 'Проверяем дружбу…', icon: 'users', variant: 'secondary' };
  const { status, initiatedByMe } = friendship;
  if (status === 'accepted') return { label: 'В друзьях', icon: 'check-sq', variant: 'secondary' };
  if (status === 'none') return { label: 'Добавить в друзья', icon: 'users', variant: 'soft' };
  // Every status other than accepted and none gets here, and the side that sent the request
  // decides the label.
  if (initiatedByMe) return { label: 'Запрос отправлен', icon: 'timer', variant: 'secondary' };
  return { label: 'Принять заявку', icon: 'timer', variant: 'primary' };
}
