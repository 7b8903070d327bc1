/*
 * Draws one icon button for each link and, for the button that was pressed, a menu to open or copy
 * that link. A single state value holds both the link and the menu position, so a press on another
 * button replaces the menu instead of adding a second one. Copying ends in a toast that tells
 * whether it worked.
 */
import { useState } from 'react';
import { copyTextToClipboard } from '../platform/browser/clipboard';
import { openExternalUrl } from '../platform/browser/external-links';
import { IconBtn } from '../ui/controls/IconBtn';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { ContextMenu } from '../ui/menu/ContextMenu';
import { type MenuPoint, menuPointBelow } from '../ui/menu/context-menu-position';
import type { ProfileSocialLink } from './profile-facts';
import styles from './ProfileHead.module.css';

/** Links to a person's pages on other websites. */
export function ContactLinks({ links }: { links: readonly ProfileSocialLink[] }) {
  const [menu, setMenu] = useState<{ link: ProfileSocialLink; point: MenuPoint } | null>(null);
  // Has to stay below `useState`: React needs the same hooks on every render, also when an empty
  // list fills up later.
  if (links.length === 0) return null;
  return (
    <div className={styles.links} role="group" aria-label="Контакты">
      {links.map((link) => (
        <IconBtn
          key={link.key}
          icon={link.icon}
          size={19}
          title={link.label}
          aria-haspopup="menu"
          onClick={({ currentTarget }) => setMenu({ link, point: menuPointBelow(currentTarget) })}
        />
      ))}
      {menu && (
        <ContextMenu
          {...menu.point}
          title={menu.link.label}
          items={[
            { icon: 'link', label: 'Открыть', onClick: () => void openExternalUrl(menu.link.url) },
            { icon: 'clipboard', label: 'Скопировать', onClick: () => void copyLink(menu.link.url) },
          ]}
          onClose={() => setMenu(null)}
        />
      )}
    </div>
  );
}

async function copyLink(url: string): Promise<void> {
  // Drops a leading mail or phone scheme in any letter case, so `TEL:123` is copied as `123`.
  // Other addresses are copied whole.
  const isCopied = await copyTextToClipboard(url.replace(/^(mailto|tel):/i, ''));
  if (isCopied) showInAppToast({ body: 'Скопировано', tone: 'success' });
  else showInAppToast({ body: 'Не удалось скопировать', tone: 'error' });
}
