/*
 * Builds the main screen from the navigation, a pane for the current route, a pane for the
 * conversation, and the overlays. The route comes from the shell store and is passed down, while
 * `Shell` itself subscribes to the open chat and the profile. It turns them into class names on
 * the outer element, and the stylesheet decides from these which pane is seen.
 */
import { memo, type ReactNode } from 'react';
import { useChatStore } from '../core/stores/chat-store';
import { SIDEBAR_MENU_ITEMS } from '../core/sections';
import { cn } from '../ui/cn';
import { HiddenNews } from '../ui/controls/HiddenNews';
import { ErrorBoundary } from '../ui/layers/ErrorBoundary';
import { leavePage } from '../ui/layers/uncover-panes';
import { switchRoute } from './navigation/routes';
import { OpenConversation } from './OpenConversation';
import { hasSection, Screen, type ScreenProps } from './screens';
import { patchShell, type ShellRoute, shownChatId, useShellStore } from './shell-state';
import { ShellOverlays } from './ShellOverlays';
import { Sidebar } from './Sidebar';
import styles from './ShellLayout.module.css';

/** In a wide window, these screens replace the list and the conversation. */
const PAGES: ReadonlySet<ShellRoute> = new Set(['settings', 'notes', 'calendar', 'feed', 'notifications']);

/** The navigation, a list and the open chat. */
export const ShellLayout = memo(function ShellLayout(props: ScreenProps) {
  // The route is part of the key of both panes, so a change of route mounts them anew and drops
  // the state inside them.
  const route = useShellStore((state) => state.route);
  return (
    <div className="app-root">
      <Shell route={route} isListLoading={props.isListLoading}>
        <ErrorBoundary subject={route}>
          <Sidebar route={route} onRoute={leaveFor} onOpenServices={openServices} hasSection={hasSection} />
        </ErrorBoundary>
        <main className={styles.panes}>
          <h1 className="visually-hidden">Таво.Чат</h1>
          <HiddenNews>{SIDEBAR_MENU_ITEMS.find(({ id }) => id === route)?.label ?? 'Чаты'}</HiddenNews>
          <div key={`list-${route}`} className={cn('pane list-pane route-pane', styles.pane, styles.list)}>
            <Screen route={route} {...props} />
          </div>
          <div
            key={`main-${route}`}
            tabIndex={-1}
            data-focus-ground
            className={cn('pane main-pane route-pane', styles.pane, styles.main)}
          >
            <OpenConversation />
          </div>
        </main>
      </Shell>
      <ShellOverlays />
    </div>
  );
});

interface ShellProps {
  route: ShellRoute;
  isListLoading: boolean;
  /** Does not render again when a chat opens. */
  children: ReactNode;
}

/** On a phone, the open chat covers the others. */
function Shell({ route, isListLoading, children }: ShellProps) {
  const hasProfile = useShellStore((state) => state.profileChat !== null);
  const chatId = useShellStore(shownChatId);
  // A boolean instead of the chat itself, so a new message alone does not change the result. While
  // the list loads, `isListLoading` stands in for this check; afterwards, an id that is missing
  // from the store no longer counts as an open chat.
  const isChatKnown = useChatStore(({ chats }) => chats.some(({ id }) => id === chatId));
  // If a phone starts with an open chat, the list must not appear first.
  const isChatOpen = chatId !== null && (isChatKnown || isListLoading);
  // Example: with route 'notes', no profile and a known chat open, the classes are `chat-open` and
  // `page-open`.
  const state = { 'with-profile': hasProfile, 'chat-open': isChatOpen, 'page-open': PAGES.has(route) };
  return <div className={cn('shell', styles.shell, state)}>{children}</div>;
}

/**
 * The switch is handed over as a callback, so its timing is left to `leavePage`.
 */
const leaveFor = (route: ShellRoute | 'saved') => void leavePage(() => switchRoute(route));
const openServices = () => patchShell({ isServicesOpen: true });
