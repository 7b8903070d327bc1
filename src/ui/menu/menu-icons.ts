import type { IconName } from '../look/TCIcon';

/**
 * Names with another icon in menus than elsewhere, because they have a narrower meaning there: answering and forwarding
 * a message, copying a text.
 */
export const MENU_ICON_MAP: Readonly<Record<string, IconName>> = {
  back: 'reply',
  send: 'share',
  forward: 'share',
  clipboard: 'copy',
  pin_map: 'map',
};
