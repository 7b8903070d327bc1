/*
 * Shows one context menu for the pressed link, phone number or mail address. The kind of target
 * decides which function builds the title and items, while the position is taken from the target
 * itself. Links that belong to the app are opened through app events, all others through the
 * platform's external opener.
 */
import { emitAppEvent } from '../../core/events';
import { LINK_MENU } from '../../core/menu-labels';
import { copyTextToClipboard } from '../../platform/browser/clipboard';
import { openExternalUrl } from '../../platform/browser/external-links';
import { ContextMenu } from '../../ui/menu/ContextMenu';
import type { ContextMenuItem } from '../../ui/menu/context-menu-items';
import type { LinkMenuTarget } from './MessageLink';

/** The phone number or mail address whose menu is open, and the position of the menu. */
interface ContactMenuTarget {
  value: string;
  phone: boolean;
  x: number;
  y: number;
}

/**
 * Each variant has a single key of its own, and `'link' in menu` tells them apart. A variant that
 * carried both keys would be treated as a link.
 */
export type TextMenu = { link: LinkMenuTarget } | { contact: ContactMenuTarget };

/** The menu of a link, phone number or mail address in a text. */
export function TextMenus({ menu, onClose }: { menu: TextMenu; onClose: () => void }) {
  const { x, y } = 'link' in menu ? menu.link : menu.contact;
  const content = 'link' in menu ? linkMenu(menu.link) : contactMenu(menu.contact);
  return <ContextMenu {...content} x={x} y={y} customizationScope="links" onClose={onClose} />;
}

interface MenuContent {
  title: string;
  subtitle: string;
  items: ContextMenuItem[];
}

function linkMenu({ href, copyHref, internal, message }: LinkMenuTarget): MenuContent {
  // Title line, copying and external opening use the same address. The app's own form serves only
  // when the shareable one is empty.
  const address = copyHref || href;
  // A person or chat comes first, then a message. A link with neither, such as one to a channel's
  // post, goes to the external opener with its full address.
  const open = () => {
    if (internal) emitAppEvent('chat-open-handle', { ...internal });
    else if (message) emitAppEvent('chat-open-message', message);
    else void openExternalUrl(address);
  };
  return {
    title: 'Ссылка',
    subtitle: address,
    items: [
      { icon: 'link', label: LINK_MENU.open, onClick: open },
      { icon: 'clipboard', label: LINK_MENU.copyLink, onClick: () => void copyTextToClipboard(address) },
    ],
  };
}

function contactMenu({ value, phone }: ContactMenuTarget): MenuContent {
  const copy = () => void copyTextToClipboard(value);
  if (phone) {
    // Only digits and plus signs stay in the number: "+7 (912) 345-67-89" is called as
    // "tel:+79123456789". The title and the copied text keep the value as it was passed in.
    const call = () => void openExternalUrl(`tel:${value.replace(/[^\d+]/g, '')}`);
    return {
      title: value,
      subtitle: 'Телефон',
      items: [
        { icon: 'phone', label: LINK_MENU.call, onClick: call },
        { icon: 'clipboard', label: LINK_MENU.copyPhone, onClick: copy },
      ],
    };
  }
  return {
    title: value,
    subtitle: 'Электронная почта',
    items: [
      { icon: 'at', label: LINK_MENU.writeEmail, onClick: () => void openExternalUrl(`mailto:${value}`) },
      { icon: 'clipboard', label: LINK_MENU.copyEmail, onClick: copy },
    ],
  };
}
