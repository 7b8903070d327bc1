/*
 * Shows the signed-in user's current announcement, and nothing without a user or an announcement.
 * One with a button becomes a card that is a link as a whole; otherwise the card is plain. Hiding
 * goes back to the hook that supplied the announcement.
 */
import { useAuthStore } from '../../core/stores/auth-store';
import { handleExternalLinkClick } from '../../platform/browser/external-links';
import { IconBtn } from '../../ui/controls/IconBtn';
import { useSilentFilms } from '../../ui/hooks/use-silent-films';
import { TCIcon } from '../../ui/look/TCIcon';
import type { Broadcast } from './broadcasts';
import styles from './BroadcastBanner.module.css';
import { useBroadcast } from './use-broadcast';

/** An announcement of the service above the chats. */
export function BroadcastBanner() {
  const userId = useAuthStore(({ user }) => user?.id);
  // The key mounts a new banner when the account changes, so state kept for one user does not
  // carry over to the next.
  return userId === undefined ? null : <Banner key={userId} userId={userId} />;
}

function Banner({ userId }: { userId: string }) {
  const { broadcast, hide } = useBroadcast(userId);
  if (!broadcast) return null;
  const { title, body, button, closeable } = broadcast;
  // The close button stands beside the link, not inside it, so closing does not open the address.
  // `closeable || undefined` leaves the attribute out when false, since a selector for its
  // presence would match even "false".
  return (
    <section aria-label="Объявление Таво.Чат" className={styles.banner} data-closeable={closeable || undefined}>
      {button ? (
        <a
          href={button.url}
          target="_blank"
          rel="noopener noreferrer"
          aria-label={[title, body, button.label].filter(Boolean).join(' ')}
          className={styles.card}
          onClick={(event) => handleExternalLinkClick(event, button.url)}
        >
          <Content broadcast={broadcast} />
        </a>
      ) : (
        <div className={styles.card}>
          <Content broadcast={broadcast} />
        </div>
      )}
      {closeable && (
        <IconBtn
          data-keeps-focus
          icon="close"
          size={22}
          title="Скрыть объявление"
          className={styles.close}
          onClick={() => hide(broadcast)}
        />
      )}
    </section>
  );
}

function Content({ broadcast: { title, body, media } }: { broadcast: Broadcast }) {
  // When this is false, the film waits on its first picture instead of starting.
  const playsByItself = useSilentFilms();
  return (
    <>
      <span className={styles.picture}>
        {media?.kind === 'photo' && <img src={media.url} alt="" />}
        {media?.kind === 'video' && (
          <video src={media.url} muted playsInline loop autoPlay={playsByItself} preload="metadata" />
        )}
        {!media && <TCIcon name="chat" size={32} />}
      </span>
      <span className={styles.text}>
        <b>{title}</b> <span>{body}</span>
      </span>
    </>
  );
}
