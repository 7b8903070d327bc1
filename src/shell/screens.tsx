/** What the list pane shows on each route. */

import type { ReactElement } from 'react';
import type { ChatListLoader } from '../core/realtime/chat-list-loader';
import { ArchiveScreen, ChatsScreen } from './ChatScreens';
import { closeChat } from './navigation/open-chat';
import { switchRoute } from './navigation/routes';
import type { ShellRoute } from './shell-state';

/** What the main screen hands to the screens. */
export interface ScreenProps {
  list: ChatListLoader;
  /** Given once there is a screen for them. */
  onOpenNotifications?: () => void;
}

/**
 * The screens that exist. The navigation offers no others, and requests for others are ignored: a new screen needs
 * its line here and nothing else.
 */
const SCREENS: Partial<Record<ShellRoute, (props: ScreenProps) => ReactElement>> = {
  chats: (props) => <ChatsScreen {...props} />,
  archive: (props) => <ArchiveScreen {...props} />,
};

export const hasScreen = (route: string): boolean => Object.hasOwn(SCREENS, route);

/** What the navigation may offer: the saved messages are a chat and need no screen. */
export const hasSection = (id: string): boolean => id === 'saved' || hasScreen(id);

export function Screen({ route, list }: { route: ShellRoute; list: ChatListLoader }) {
  const onOpenNotifications = hasScreen('notifications') ? openNotifications : undefined;
  return SCREENS[route]?.({ list, onOpenNotifications }) ?? null;
}

function openNotifications(): void {
  closeChat();
  switchRoute('notifications');
}
