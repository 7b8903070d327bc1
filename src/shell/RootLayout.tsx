import { QueryClientProvider } from '@tanstack/react-query';
import type { ComponentType } from 'react';
import { DoubtScreen } from '../auth/DoubtScreen';
import { LockScreen } from '../auth/lock/LockScreen';
import { queryClient } from '../core/api/query-client';
import { usePagePath } from '../core/page-address';
import { usePageEnd } from '../core/page-end';
import { replaceChatList } from '../core/realtime/chat-list-loader';
import { useAuthStore } from '../core/stores/auth-store';
import { PwaRegister } from '../notifications/delivery/PwaRegister';
import { LayerContext } from '../ui/hooks/layer-context';
import { lateExtra } from '../ui/layers/late';
import { ErrorBoundary } from '../ui/layers/ErrorBoundary';
import { LeavingScreen } from './LeavingScreen';
import { overlay, Overlays } from './overlay';
import { PageError } from './PageError';
import { findPage, viewOf } from './pages';
import { usePageHead } from './use-page-head';

// Loaded late, because the page starts with the last theme.
const UserThemeSync = lateExtra(() => import('../customization/UserThemeSync').then((module) => module.UserThemeSync));

const UploadWaitNotice = lateExtra(() =>
  import('../upload/UploadWaitNotice').then((module) => module.UploadWaitNotice),
);

const CallProvider = lateExtra(() => import('../calls/CallProvider').then((module) => module.CallProvider));

// The service's welcome, news and advertisements.
const ScreensCarousel = lateExtra(() => import('./carousel/ScreensCarousel').then((module) => module.ScreensCarousel));

const GlobalSystemNotices = lateExtra(() =>
  import('../notifications/service-notices/GlobalSystemNotices').then((module) => module.GlobalSystemNotices),
);

/** The parts beside the screen of every page, from the lowest to the highest. A new part needs only a line here. */
const BESIDE_PAGE: ComponentType[] = [
  overlay({ Component: UserThemeSync }),
  overlay({ Component: UploadWaitNotice }),
  overlay({ Component: CallProvider, useProps: useCaller, layer: 'call' }),
  overlay({ Component: ScreensCarousel, layer: 'screens' }),
  overlay({ Component: GlobalSystemNotices, layer: 'banner' }),
];

/** The frame of all pages. */
export function RootLayout() {
  const isCovered = usePageEnd((state) => state.isCovered);
  if (isCovered) return <LeavingScreen />;

  return (
    <QueryClientProvider client={queryClient}>
      {/* If the lock fails, the page must not stay open. Both therefore share this boundary. */}
      <ErrorBoundary view={PageError}>
        <CurrentPage />
        <LayerContext value="lock">
          <LockScreen />
          <DoubtScreen />
        </LayerContext>
      </ErrorBoundary>
      <PwaRegister />
      <Overlays parts={BESIDE_PAGE} />
    </QueryClientProvider>
  );
}

/** Only this part follows the address, which also changes with every chat that opens. */
function CurrentPage() {
  const path = usePagePath();
  const page = findPage(path);
  usePageHead(page);
  return (
    <ErrorBoundary view={page.errorView ?? PageError} subject={path} onFailure={replaceStoredChats}>
      {viewOf(page, path)}
    </ErrorBoundary>
  );
}

/** The stored chats may be what failed. After this, the next attempt begins with the service's own list. */
const replaceStoredChats = () => void replaceChatList().catch(ignoreSilence);

function ignoreSilence() {
  // Without an answer, the next attempt asks again.
}

/** Calls need a signed-in user. */
function useCaller() {
  const userId = useAuthStore(({ user }) => user?.id);
  return userId !== undefined && { userId };
}
