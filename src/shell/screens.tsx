/**
 * The existing parts of the main screen. A part without a line here is not offered, and requests for it are ignored. A
 * new part needs only a line here.
 */

import type { ReactElement } from 'react';
import { SETTINGS_PAGES } from '../settings/settings-pages';
import { ErrorBoundary } from '../ui/layers/ErrorBoundary';
import { late, lateDialog } from '../ui/layers/late';
import { ScreenError } from '../ui/layers/ScreenError';
import { leavePage } from '../ui/layers/uncover-panes';
import { waitingList } from '../ui/layers/WaitingList';
import { ChatListError } from './ChatListError';
import { ArchiveScreen, ChatsScreen } from './ChatScreens';
import { closeChat, openChat } from './navigation/open-chat';
import { openFeedChannel } from './navigation/open-public-chat';
import { closeRoutePanel, openFromServices, switchRoute } from './navigation/routes';
import { patchShell, type ShellRoute } from './shell-state';

/** The props for the screens in the list pane. */
export interface ScreenProps {
  isListLoading: boolean;
  /**
   * Only the chat list and the archive receive these props. The other entries of `SCREENS` ignore
   * them.
   */
  onRefresh: () => Promise<void>;
  /** Present if the notifications have a screen. */
  onOpenNotifications?: () => void;
}

const ContactsPanel = late(
  () => import('../contacts/ContactsPanel').then((module) => module.ContactsPanel),
  waitingList('Контакты'),
);
const NotesScreen = late(
  () => import('./NotesScreens').then((module) => module.NotesScreen),
  waitingList('Заметки', 'page'),
);
const CalendarScreen = late(
  () => import('./NotesScreens').then((module) => module.CalendarScreen),
  waitingList('Календарь', 'page'),
);
const FeedPanel = late(
  () => import('../feed/FeedPanel').then((module) => module.FeedPanel),
  waitingList('Лента', 'column'),
);
const SystemNotificationsPanel = late(
  () => import('../notifications/inbox/SystemNotificationsPanel').then((module) => module.SystemNotificationsPanel),
  waitingList('Уведомления', 'column'),
);
const SettingsScreen = late(
  () => import('./SettingsScreen').then((module) => module.SettingsScreen),
  waitingList('Настройки', 'page'),
);

/**
 * A missing key is a normal state: `hasScreen` returns false and `Screen` draws nothing for it.
 * This is why `settings` is spread in: without settings pages, spreading `false` adds no key,
 * whereas a key with the value `undefined` would still count as a screen.
 */
const SCREENS: Partial<Record<ShellRoute, (props: ScreenProps) => ReactElement>> = {
  chats: (props) => <ChatsScreen {...props} />,
  archive: (props) => <ArchiveScreen {...props} />,
  contacts: () => <ContactsPanel onOpenChat={openChat} />,
  notes: () => <NotesScreen onClose={closeRoutePanel} />,
  calendar: () => <CalendarScreen onClose={closeRoutePanel} />,
  feed: () => <FeedPanel onOpenChannel={(chatId) => void openFeedChannel(chatId)} />,
  notifications: () => <SystemNotificationsPanel onClose={closeRoutePanel} />,
  ...(Object.keys(SETTINGS_PAGES).length > 0 && { settings: () => <SettingsScreen /> }),
};

/** Parts that open beside or above the panes. */
type ShellPanel = 'profile' | 'services' | 'availability';

/**
 * The panels take no data from here, only callbacks.
 */
const ProfileScreen = lateDialog(() => import('./ProfileScreen').then((module) => module.ProfileScreen));

const ServicesMenu = lateDialog(() => import('../services/ServicesMenu').then((module) => module.ServicesMenu));
const AvailabilityPanel = lateDialog(() =>
  import('../services/AvailabilityPanel').then((module) => module.AvailabilityPanel),
);

/**
 * An entry does not check whether its panel is open. It draws the panel whenever `Panel` is
 * rendered, and its callbacks only change the shell state.
 */
const PANELS: Partial<Record<ShellPanel, () => ReactElement>> = {
  profile: () => <ProfileScreen onClose={closeProfile} />,
  services: () => (
    <ServicesMenu
      onClose={() => patchShell({ isServicesOpen: false })}
      onOpenNotes={() => leaveServices('notes')}
      onOpenCalendar={() => leaveServices('calendar')}
      onOpenAvailability={() => patchShell({ isServicesOpen: false, isAvailabilityOpen: true })}
    />
  ),
  // Closing leads back to the services menu, while `onUncover` clears only the panel's own flag
  // and does not bring the menu back. Closing changes both flags in one patch, so there is no
  // state in between with neither of them open.
  availability: () => (
    <AvailabilityPanel
      onClose={() => patchShell({ isServicesOpen: true, isAvailabilityOpen: false })}
      onUncover={() => patchShell({ isAvailabilityOpen: false })}
    />
  ),
};

/**
 * The route may be any string. `Object.hasOwn` keeps inherited names such as "toString" from
 * passing as screens, which the `in` operator would allow.
 */
export const hasScreen = (route: string): boolean => Object.hasOwn(SCREENS, route);
const hasPanel = (panel: ShellPanel): boolean => Object.hasOwn(PANELS, panel);

/** Whether the navigation offers the section. Saved messages need no screen, and the services open as a panel. */
export const hasSection = (id: string): boolean =>
  id === 'saved' || hasScreen(id) || (id === 'services' && hasPanel(id));

/** The screen of the list pane. When it fails, the navigation and the open chat go on. */
export function Screen({ route, ...props }: ScreenProps & { route: ShellRoute }) {
  // Stays undefined if no notifications screen is registered, so a screen can tell from the prop
  // whether there is anything to open.
  const onOpenNotifications = hasScreen('notifications') ? openNotifications : undefined;
  // These two routes get an error view of their own. All other screens share the general one.
  const isChatList = route === 'chats' || route === 'archive';
  return (
    <ErrorBoundary view={isChatList ? ChatListError : ScreenError} subject={route}>
      {SCREENS[route]?.({ ...props, onOpenNotifications })}
    </ErrorBoundary>
  );
}

/**
 * A panel without an entry gives null, so a request for it draws nothing.
 */
export const Panel = ({ name }: { name: ShellPanel }): ReactElement | null => PANELS[name]?.() ?? null;

/**
 * Closes the open chat first, then changes the section. Screens reach this only through the
 * `onOpenNotifications` prop.
 */
function openNotifications(): void {
  closeChat();
  switchRoute('notifications');
}

/**
 * Both changes happen inside the callback given to `leavePage`, so the menu does not close before
 * that callback runs. For "notes", it clears `isServicesOpen` and then opens the notes through
 * `openFromServices`, not through the plain `switchRoute`.
 */
function leaveServices(route: ShellRoute): void {
  void leavePage(() => {
    patchShell({ isServicesOpen: false });
    openFromServices(route);
  });
}

/**
 * The profile has no flag of its own here, unlike the services and the availability panel. Setting
 * the chat to null is what closes it.
 */
function closeProfile(): void {
  patchShell({ profileChat: null });
}
