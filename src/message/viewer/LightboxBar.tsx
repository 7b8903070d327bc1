/*
 * Renders the top row of the viewer: the sender or title, the buttons that suit the item, and the
 * menu with further actions. Zoomable items that are not files get minus and plus, files get a
 * button that copies their link, and zoomable files also get rotation and zooming in. The zoom is
 * read from the store in `view` and changed through its methods, so the percentage also follows
 * changes made elsewhere.
 */
import { type MouseEvent, useState } from 'react';
import { useStore } from 'zustand';
import { copyTextToClipboard } from '../../platform/browser/clipboard';
import { IconBtn } from '../../ui/controls/IconBtn';
import { PlainAvatar } from '../../ui/look/PlainAvatar';
import { type MenuPoint, menuPointBelow } from '../../ui/menu/context-menu-position';
import { resolveFileUrl } from '../media/download';
import { FileNameEllipsis } from '../media/FileNameEllipsis';
import styles from './LightboxBar.module.css';
import { LightboxMenu, type ViewerControls } from './LightboxMenu';
import type { LightboxItem } from './lightbox-store';
import { addressOf, isZoomable, sentAtLabel, titleOf } from './viewed-item';
import { ZOOM_STEP } from './viewer-view';

/** The sender of the shown item, and the actions for it. */
export function LightboxBar({ item, details, view, download, toggleFullScreen, onClose }: ViewerControls) {
  // Keeps the item the menu was opened for beside its position, so that it can be compared with
  // the item shown now. Setting the state during the render makes React start over with the menu
  // closed, before a menu for the wrong item is painted.
  const [menu, setMenu] = useState<{ item: LightboxItem; point: MenuPoint } | null>(null);
  // Somebody has deleted the item, and the next one has taken its place.
  if (menu && menu.item !== item) setMenu(null);
  // Only the zoom is selected, so a mere drag of the strip does not render the bar again. A zoom
  // of 1.256 reads as 126%, and exactly 1 shows no label.
  const zoom = useStore(view.state, (lie) => lie.zoom);
  const canZoom = isZoomable(item);
  const isFile = item.kind === 'file';
  const grow = () => view.zoomTo(zoom * ZOOM_STEP);
  // `currentTarget` is the button itself, while `target` could be the icon inside it. The menu is
  // thus placed below the whole button.
  const toggleMenu = ({ currentTarget }: MouseEvent) =>
    setMenu(menu ? null : { item, point: menuPointBelow(currentTarget) });

  return (
    <header className={styles.bar}>
      <Sender item={item} details={details} hasAvatar={isFile} />
      {canZoom && zoom !== 1 && <span className={styles.zoom}>{`${Math.round(zoom * 100)}%`}</span>}
      {canZoom && !isFile && (
        <span className={styles.mouseOnly}>
          <IconBtn icon="minus" title="Уменьшить" onClick={() => view.zoomTo(zoom / ZOOM_STEP)} />
          <IconBtn icon="plus" title="Увеличить" onClick={grow} />
        </span>
      )}
      {isFile && (
        <IconBtn
          icon="copy"
          title="Копировать ссылку"
          onClick={() => void copyTextToClipboard(resolveFileUrl(addressOf(item)))}
        />
      )}
      {canZoom && isFile && (
        <>
          <IconBtn icon="rotate" title="Повернуть" onClick={view.turnLeft} />
          <IconBtn icon="zoom-in" title="Увеличить" onClick={grow} />
        </>
      )}
      <IconBtn
        icon="more"
        title="Ещё"
        aria-label="Дополнительные действия"
        aria-haspopup="menu"
        aria-expanded={menu !== null}
        onClick={toggleMenu}
      />
      <IconBtn icon="close" title="Закрыть" size={22} onClick={onClose} />
      {menu && (
        <LightboxMenu
          point={menu.point}
          item={item}
          details={details}
          view={view}
          download={download}
          toggleFullScreen={toggleFullScreen}
          onClose={() => setMenu(null)}
        />
      )}
    </header>
  );
}

function Sender({ item, details, hasAvatar }: Pick<ViewerControls, 'item' | 'details'> & { hasAvatar: boolean }) {
  const { senderName, senderAvatar, createdAt } = details;
  // Without a sender, the title of the item takes this place, and there is neither an avatar nor a
  // time.
  if (!senderName) {
    return (
      <b className={styles.sender}>
        <FileNameEllipsis name={titleOf(item)} />
      </b>
    );
  }
  // An empty label leaves out the time but keeps the name.
  const time = sentAtLabel(createdAt);
  return (
    <>
      {hasAvatar && <PlainAvatar initials={senderName.slice(0, 1).toUpperCase()} avatar={senderAvatar} size={36} />}
      <span className={styles.sender}>
        <b>{senderName}</b>
        {time && <time dateTime={createdAt}>{time}</time>}
      </span>
    </>
  );
}
