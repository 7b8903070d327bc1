import { memo, type MouseEvent, useRef, useState } from 'react';
import { momentFormat } from '../core/stores/date-formats';
import { nextMidnight } from '../core/text/times';
import { messageInWords } from '../message/bubble/bubble-look';
import { useNearViewport } from '../message/media/use-near-viewport';
import { IconBtn } from '../ui/controls/IconBtn';
import { useNow } from '../ui/hooks/use-now';
import { PlainAvatar } from '../ui/look/PlainAvatar';
import type { MenuPoint } from '../ui/menu/context-menu-position';
import type { FeedPost } from './feed-api';
import styles from './FeedCard.module.css';
import { FeedPostContent } from './FeedPostContent';

const MENU_GAP = 4;

interface FeedCardProps {
  post: FeedPost;
  isFollowing: boolean;
  /** The height that the post had when it was last on screen. */
  height?: number;
  /** Whether the post is drawn at once, without waiting until it comes near. */
  startsDrawn: boolean;
  startsUnfolded: boolean;
  onOpenChannel: (post: FeedPost) => void;
  onMenu: (post: FeedPost, point: MenuPoint) => void;
  onExpand: (post: FeedPost) => void;
}

/** A post with its channel. Until the user has scrolled near it, only an empty place of the same height is drawn. */
export const FeedCard = memo(function FeedCard({ height = 360, startsDrawn, ...props }: FeedCardProps) {
  const place = useRef<HTMLElement>(null);
  const [isFirst] = useState(startsDrawn);
  const isNear = useNearViewport(place);
  const isDrawn = isFirst || isNear;

  const openMenuAtPointer = (event: MouseEvent) => {
    event.preventDefault();
    props.onMenu(props.post, { x: event.clientX, y: event.clientY });
  };
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- two buttons open the same menu
    <article
      ref={place}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the arrows lead from post to post
      tabIndex={0}
      aria-label={`${props.post.channel.title}: ${messageInWords(props.post.message, 80)}`}
      className={styles.card}
      style={isDrawn ? { containIntrinsicHeight: `auto ${height}px` } : { height }}
      data-feed-post={props.post.id}
      onContextMenu={openMenuAtPointer}
    >
      {isDrawn && <CardContent {...props} />}
    </article>
  );
});

function CardContent({
  post,
  isFollowing,
  startsUnfolded,
  onOpenChannel,
  onMenu,
  onExpand,
}: Omit<FeedCardProps, 'height' | 'startsDrawn'>) {
  const { createdAt, channel } = post;
  const { title, avatar } = channel;
  useNow(nextMidnight); // After a flight, the post has another time.

  const openMenuBelow = (endsAtX: boolean) => (event: MouseEvent) => {
    const { left, right, bottom } = event.currentTarget.getBoundingClientRect();
    onMenu(post, { x: endsAtX ? right : left, y: bottom + MENU_GAP, endsAtX });
  };
  const menuButton = { icon: 'more', title: 'Действия с постом', 'aria-haspopup': 'menu' } as const;

  return (
    <>
      <header className={styles.head}>
        <div className={styles.author}>
          <PlainAvatar initials={Array.from(title)[0]?.toUpperCase() ?? '?'} avatar={avatar} size={40} />
          <span>
            <b>{title}</b>
            <time dateTime={createdAt}>{timeLabel(createdAt)}</time>
          </span>
          <button
            type="button"
            aria-label={`Открыть канал ${title}`}
            className={styles.open}
            onClick={() => onOpenChannel(post)}
          />
        </div>
        {isFollowing && <span className={styles.following}>Вы подписаны</span>}
        <IconBtn {...menuButton} onClick={openMenuBelow(true)} />
      </header>
      <FeedPostContent
        post={post}
        startsUnfolded={startsUnfolded}
        onExpand={() => onExpand(post)}
        actions={<IconBtn {...menuButton} onClick={openMenuBelow(false)} />}
      />
    </>
  );
}

function timeLabel(createdAt: string): string {
  const time = new Date(createdAt);
  if (Number.isNaN(time.getTime())) return '';
  return MOMENT.format(time);
}

const MOMENT = momentFormat({ dateStyle: 'short', timeStyle: 'short' });
