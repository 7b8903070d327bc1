/*
 * Congratulation banner for the signed-in user, built from two hooks: one keeps the time until
 * which it is hidden, the other uses that time to supply today's birthdays. With one birthday a
 * press opens the chat at once; with several it opens a list to choose from. Without a user or a
 * birthday nothing is drawn.
 */
import { useState } from 'react';
import { useAuthStore } from '../../core/stores/auth-store';
import { nameInitials, paletteColorFor } from '../../core/text/initials';
import { PersonLine } from '../../people/PersonLine';
import { IconBtn } from '../../ui/controls/IconBtn';
import { cn } from '../../ui/cn';
import { Modal } from '../../ui/layers/Modal';
import { PlainAvatar } from '../../ui/look/PlainAvatar';
import { TCIcon } from '../../ui/look/TCIcon';
import type { FriendBirthday } from './friends-api';
import { useHiddenBirthdays, useTodaysBirthdays } from './use-birthdays';
import styles from './BirthdayBanner.module.css';

interface BirthdayBannerProps {
  /** Called with the id of the person to congratulate. */
  onOpenChat: (userId: string) => void;
}

/** Shows above the chats whose birthday it is today. */
export function BirthdayBanner({ onOpenChat }: BirthdayBannerProps) {
  const userId = useAuthStore(({ user }) => user?.id);
  // The key remounts the banner when another user signs in, so an open list or a hiding time does
  // not carry over from the previous account.
  return userId === undefined ? null : <Banner key={userId} userId={userId} onOpenChat={onOpenChat} />;
}

function Banner({ userId, onOpenChat }: BirthdayBannerProps & { userId: string }) {
  const [isListOpen, setListOpen] = useState(false);
  // Shared by the modal, the choice of a friend and the birthdays hook, which can thus close the
  // list too.
  const closeList = () => setListOpen(false);
  const { hiddenUntil, hide } = useHiddenBirthdays(userId);
  // The hiding time must be read first, because this hook depends on it.
  const birthdays = useTodaysBirthdays(hiddenUntil, closeList);
  const [first] = birthdays;
  // This return has to stay below all the hooks, since React needs them in the same order on every
  // render. It also guarantees a first friend for the picture and for a direct press.
  if (!first) return null;

  const isSeveral = birthdays.length > 1;
  // Closes the list before leaving, so that it does not remain over the conversation. With a
  // single birthday the list is closed already and the call changes nothing. The id is turned into
  // a string because onOpenChat expects one.
  const open = (friend: FriendBirthday) => {
    closeList();
    onOpenChat(String(friend.userId));
  };
  // A hiding time above 0 adds a class and does not remove the section from the tree.
  return (
    <section aria-label="Дни рождения сегодня" className={cn(styles.banner, hiddenUntil > 0 && styles.hidden)}>
      <div className={styles.frame}>
        <div className={styles.card}>
          <button
            type="button"
            aria-haspopup={isSeveral ? 'dialog' : undefined}
            className={styles.open}
            onClick={() => (isSeveral ? setListOpen(true) : open(first))}
          >
            <span className={styles.picture}>
              <PlainAvatar
                initials={nameInitials(first.name)}
                color={paletteColorFor(String(first.userId))}
                avatar={first.avatar}
                size={43}
              />
              <span className={styles.gift}>
                <TCIcon name="gift" size={11} />
              </span>
            </span>
            <Names birthdays={birthdays} />
          </button>
          <IconBtn data-keeps-focus icon="close" size={17} title="Скрыть дни рождения" onClick={hide} />
        </div>
      </div>
      {isListOpen && (
        <Modal title="Дни рождения сегодня" className={styles.list} onClose={closeList}>
          {birthdays.map((friend) => (
            <button key={friend.userId} type="button" className={styles.row} onClick={() => open(friend)}>
              <PersonLine
                id={String(friend.userId)}
                name={friend.name}
                note="Сегодня день рождения"
                avatar={friend.avatar ?? undefined}
              />
              <span className={styles.chatMark}>
                <TCIcon name="chat" size={18} />
              </span>
            </button>
          ))}
        </Modal>
      )}
    </section>
  );
}

const NAMED = 2;

/**
 * Three friends named Анна, Борис and Вера give "Анна, Борис +1" and a second line with the full
 * count, 3. Two friends are both named without a remainder, and a single one gets the text without
 * a number.
 */
function Names({ birthdays }: { birthdays: readonly FriendBirthday[] }) {
  const { length: count } = birthdays;
  const names = birthdays.slice(0, NAMED).map(({ name }) => name);
  return (
    <span className={styles.text}>
      <b>
        <span>{names.join(', ')}</span>
        {count > NAMED && <span className={styles.rest}> +{count - NAMED}</span>}
      </b>
      <span>{count > 1 ? `Сегодня отмечают день рождения: ${count}` : 'Сегодня день рождения'}</span>
    </span>
  );
}
