import { isSignedIn } from '../auth/signed-in';
import { useCurrentUser } from '../auth/use-current-user';
import { useAuthStore } from '../core/stores/auth-store';
import { useChatStore } from '../core/stores/chat-store';
import { cn } from '../ui/cn';
import { Conversation } from './interim';
import { backFromChat } from './navigation/open-chat';
import { switchRoute } from './navigation/routes';
import { hasSection, Screen } from './screens';
import { patchShell, shownChatId, useShellStore } from './shell-state';
import { ShellGate } from './ShellGate';
import { ShellOverlays } from './ShellOverlays';
import { Sidebar } from './Sidebar';
import { useStartUp } from './startup/use-start-up';
import styles from './MessengerShell.module.css';

/** The main screen: navigation, a list and the open chat, once somebody is signed in. */
export function MessengerShell() {
  const session = useCurrentUser();
  const remembered = useAuthStore((state) => state.user);
  const signedIn = isSignedIn(session, remembered);
  const list = useStartUp(signedIn);

  const route = useShellStore((state) => state.route);
  const chatId = useShellStore(shownChatId);
  const chat = useChatStore((state) => (chatId ? state.chats.find(({ id }) => id === chatId) : undefined)) ?? null;
  const messageNavigation = useShellStore((state) => state.messageNavigation);
  const initialCommentPostId = useShellStore((state) => state.initialCommentPostId);
  const hasProfile = useShellStore((state) => state.profileChat !== null);

  if (!signedIn) return <ShellGate session={session} />;
  const state = {
    'with-profile': hasProfile,
    'chat-open': chat !== null,
    'settings-open': route === 'settings',
  };
  return (
    <div className="app-root">
      <div className={cn('shell', styles.shell, state)}>
        <Sidebar
          route={route}
          onRoute={switchRoute}
          onOpenServices={() => patchShell({ isServicesOpen: true })}
          hasSection={hasSection}
        />
        <main className={styles.panes}>
          <h1 className="visually-hidden">Таво.Чат</h1>
          <div key={`list-${route}`} className={cn('pane list-pane route-pane', styles.pane, styles.list)}>
            <Screen route={route} list={list} />
          </div>
          <div key={`main-${route}`} className={cn('pane main-pane route-pane', styles.pane, styles.main)}>
            <Conversation
              key={chat?.id ?? 'none'}
              chat={chat}
              onBack={backFromChat}
              messageNavigation={messageNavigation}
              initialCommentPostId={initialCommentPostId}
            />
          </div>
        </main>
      </div>
      <ShellOverlays />
    </div>
  );
}
