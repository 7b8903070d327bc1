import type { IconName } from '../look/TCIcon';

/**
 * Names that mean something narrower in a menu than elsewhere: a message is answered and passed on there, a text is
 * copied. All others look the same as everywhere.
 */
export const MENU_ICON_MAP: Readonly<Record<string, IconName>> = {
  back: 'reply',
  send: 'share',
  forward: 'share',
  clipboard: 'copy',
  pin_map: 'map',
};
