/*
 * Offers three actions for one post: open its channel, forward its message or hide it. Opening
 * goes back to the panel through a callback, forwarding goes out as an app event, and hiding calls
 * the service itself.
 */
import { emitAppEvent } from '../core/events';
import { FEED_MENU } from '../core/menu-labels';
import { confirmAction } from '../ui/layers/confirm-action';
import { ContextMenu } from '../ui/menu/ContextMenu';
import type { MenuPoint } from '../ui/menu/context-menu-position';
import { type FeedPost, hideFeedPost } from './feed-api';
import { dropPost } from './loaded-posts';

interface FeedPostMenuProps {
  post: FeedPost;
  point: MenuPoint;
  onOpenChannel: (post: FeedPost) => void;
  onFailure: (text: string) => void;
  onClose: () => void;
}

/** The actions for a post of the feed. */
export function FeedPostMenu({ post, point, onOpenChannel, onFailure, onClose }: FeedPostMenuProps) {
  const { id, chatId, message } = post;

  const hide = async () => {
    if (!(await confirmAction('Скрыть этот пост из ленты навсегда?', 'Скрыть'))) return;
    // Clears the message of an earlier failure once the user has confirmed; a cancelled dialog
    // leaves it in place.
    onFailure('');
    try {
      await hideFeedPost(id);
      // Runs only after the service has accepted the request, so a post whose hiding failed stays
      // in the list.
      dropPost(id);
    } catch {
      onFailure('Не удалось скрыть публикацию');
    }
  };

  return (
    <ContextMenu
      {...point}
      title="Публикация"
      customizationScope="feed"
      items={[
        { icon: 'globe', label: 'Открыть канал', onClick: () => onOpenChannel(post) },
        {
          icon: 'send',
          label: FEED_MENU.forward,
          // Sends the id of the message and not that of the post.
          onClick: () => emitAppEvent('chat-forward-message', { chatId, messageIds: [message.id] }),
        },
        { icon: 'eye-off', label: FEED_MENU.hide, danger: true, onClick: () => void hide() },
      ]}
      onClose={onClose}
    />
  );
}
