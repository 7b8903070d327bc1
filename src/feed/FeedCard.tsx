import { memo, type MouseEvent } from 'react';
import { IconBtn } from '../ui/controls/IconBtn';
import { PlainAvatar } from '../ui/look/PlainAvatar';
import type { MenuPoint } from '../ui/menu/context-menu-position';
import type { FeedPost } from './feed-api';
import styles from './FeedCard.module.css';
import { FeedPostContent } from './FeedPostContent';

const MENU_GAP = 4;

interface FeedCardProps {
  post: FeedPost;
  onOpenChannel: (post: FeedPost) => void;
  onMenu: (post: FeedPost, point: MenuPoint) => void;
  onExpand: (post: FeedPost) => void;
}

/** A post with the channel it comes from. */
export const FeedCard = memo(function FeedCard({ post, onOpenChannel, onMenu, onExpand }: FeedCardProps) {
  const { id, createdAt, following, channel } = post;
  const { title, avatar } = channel;

  const openMenuAtPointer = (event: MouseEvent) => {
    event.preventDefault();
    onMenu(post, { x: event.clientX, y: event.clientY });
  };
  const openMenuBelow = (endsAtX: boolean) => (event: MouseEvent) => {
    const { left, right, bottom } = event.currentTarget.getBoundingClientRect();
    onMenu(post, { x: endsAtX ? right : left, y: bottom + MENU_GAP, endsAtX });
  };
  const menuButton = { icon: 'more', title: 'Действия с постом', 'aria-haspopup': 'menu' } as const;

  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- two buttons open the same menu
    <article className={styles.card} data-feed-post={id} onContextMenu={openMenuAtPointer}>
      <header className={styles.head}>
        <button
          type="button"
          aria-label={`Открыть канал ${title}`}
          className={styles.author}
          onClick={() => onOpenChannel(post)}
        >
          <PlainAvatar initials={Array.from(title)[0]?.toUpperCase() ?? '?'} avatar={avatar} size={40} />
          <span>
            <b>{title}</b>
            <time dateTime={createdAt}>{timeLabel(createdAt)}</time>
          </span>
        </button>
        {following && <span className={styles.following}>Вы подписаны</span>}
        <IconBtn {...menuButton} onClick={openMenuBelow(true)} />
      </header>
      <FeedPostContent
        post={post}
        onExpand={() => onExpand(post)}
        actions={<IconBtn {...menuButton} onClick={openMenuBelow(false)} />}
      />
    </article>
  );
});

function timeLabel(createdAt: string): string {
  const time = new Date(createdAt);
  if (Number.isNaN(time.getTime())) return '';
  return time.toLocaleString('ru-RU', { dateStyle: 'short', timeStyle: 'short' });
}
