/*
 * Builds the list of actions for the shown item on each render and hands it to `ContextMenu` in
 * the order of the pushes. The download stands first and is disabled while one runs. The other
 * entries depend on full screen support, known ids, a loaded message and whether the item can be
 * zoomed.
 */
import { useStore } from 'zustand';
import { ContextMenu } from '../../ui/menu/ContextMenu';
import type { ContextMenuItem } from '../../ui/menu/context-menu-items';
import type { MenuPoint } from '../../ui/menu/context-menu-position';
import { isForeignComment } from '../delete-rights';
import type { Download } from '../media/use-download';
import type { LightboxContext, LightboxItem } from './lightbox-store';
import { hasFullScreen } from './use-full-screen';
import { isZoomable, titleOf } from './viewed-item';
import { deleteViewedMessage, findViewedMessage, forwardViewedMessage, openViewedMessage } from './viewer-actions';
import { isChanged, type ViewerView } from './viewer-view';

/** What the viewer hands to everything that acts on the shown item. */
export interface ViewerControls {
  item: LightboxItem;
  details: LightboxContext;
  view: ViewerView;
  download: Download;
  toggleFullScreen: () => void;
  /**
   * Closes whatever the receiver stands for: the bar gets the function that closes the viewer, but
   * the menu gets one that closes only the menu.
   */
  onClose: () => void;
}

interface LightboxMenuProps extends ViewerControls {
  point: MenuPoint;
}

/** The menu with all actions for the shown item, and for its message if that is loaded. */
export function LightboxMenu({ point, item, details, view, download, toggleFullScreen, onClose }: LightboxMenuProps) {
  // Selects a yes or no, so the open menu renders again only when the answer flips, not with every
  // change of the zoom.
  const canReset = useStore(view.state, isChanged);
  const { chatId, messageId } = details;
  const viewed = findViewedMessage(messageId);
  const { isDownloading } = download;
  const items: ContextMenuItem[] = [
    {
      icon: 'download',
      label: isDownloading ? 'Скачивание...' : 'Скачать',
      disabled: isDownloading,
      onClick: () => void download.download(),
    },
  ];
  if (hasFullScreen()) items.push({ icon: 'maximize', label: 'На весь экран', onClick: toggleFullScreen });
  // The ids of the loaded message come first, and those in the details are the fallback. An item
  // whose message is not loaded can therefore still be opened in the chat, provided both ids are
  // known.
  const place = viewed ? { chatId: viewed.chat.id, messageId: viewed.message.id } : { chatId, messageId };
  if (place.chatId && place.messageId) items.push(openItem(place.chatId, place.messageId));
  if (viewed) {
    const forward = () => void forwardViewedMessage(viewed, details.caption);
    items.push({ icon: 'send', label: 'Переслать', onClick: forward });
  }
  if (isZoomable(item)) {
    items.push({ icon: 'rotate', label: 'Повернуть', onClick: view.turnLeft });
    if (canReset) items.push({ icon: 'zoom-in', label: 'Исходный размер', onClick: view.reset });
  }
  // Deleting needs the loaded message, since the right to do so is judged from the message and its
  // chat.
  if (viewed && !isForeignComment(viewed.message, viewed.chat)) {
    items.push({ icon: 'trash', label: 'Удалить', danger: true, onClick: () => void deleteViewedMessage(viewed) });
  }
  return <ContextMenu {...point} title={titleOf(item)} items={items} onClose={onClose} />;
}

const openItem = (chatId: string, messageId: string): ContextMenuItem => ({
  icon: 'chats',
  label: 'Открыть в чате',
  onClick: () => openViewedMessage(chatId, messageId),
});
