/** Ready-made interfaces to begin with. */

import type { Customization } from '../core/records/user';
import { defaultCustomization } from '../core/stores/customization';
import { CHAT_MENU } from '../core/list-menu-labels';
import { CHAT_HEADER_MENU, MESSAGE_MENU } from '../core/menu-labels';

/** Shows only what most people need every day. */
export function essentialCustomization(): Customization {
  // Fields that aren't named below keep their defaults. The outer spread is shallow, so navigation
  // is spread again; without that, contacts and feed would be its only keys. The hidden items are
  // replaced as a whole, and a menu scope that isn't listed has no entry.
  const everything = defaultCustomization();
  return {
    ...everything,
    bottomTabs: [],
    navigation: { ...everything.navigation, contacts: false, feed: false },
    settingsSections: ['account', 'security', 'privacy', 'notif', 'customization', 'chats', 'storage', 'help'],
    hiddenContextMenuItems: {
      messages: [MESSAGE_MENU.select, MESSAGE_MENU.saveAsNote, MESSAGE_MENU.markImportant, MESSAGE_MENU.views],
      chats: [CHAT_MENU.folders, CHAT_MENU.select, CHAT_MENU.clearHistory],
      chatHeader: [CHAT_HEADER_MENU.copyLink, CHAT_HEADER_MENU.export, CHAT_HEADER_MENU.refresh],
    },
  };
}
