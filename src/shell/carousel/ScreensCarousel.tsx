import { useEffect, useMemo, useState } from 'react';
import {
  type AppScreen,
  commitScreensShown,
  fetchAppScreens,
  getCurrentAppVersion,
  isMobileScreensSurface,
  pruneStaleScreens,
  resolveForcedUpdateScreens,
  resolvePendingAdvertisementScreens,
  resolvePendingUpdateScreens,
  resolvePendingWelcomeScreens,
} from './app-screens';
import { useAuthStore } from '../../core/stores/auth-store';
import { isNativeApp } from '../../platform/app-kind';
import { lateDialog, lateExtra } from '../../ui/layers/late';

const loadOverlay = () => import('./ScreensCarouselOverlay').then((module) => module.ScreensCarouselOverlay);

// Loaded late, because there is usually nothing to show.
const ScreensCarouselOverlay = lateExtra(loadOverlay);
const RequestedScreens = lateDialog(loadOverlay);

interface ScreensCarouselProps {
  /** Addresses of pictures to show now. Without them, the screens of the service appear when they are due. */
  manualPages?: string[];
  onManualClose?: () => void;
}

/** Full-screen pictures: those of the caller, or the welcome, news and advertisements that are due. */
export function ScreensCarousel({ manualPages = [], onManualClose }: ScreensCarouselProps) {
  if (manualPages.length === 0) return <DueScreens />;
  return (
    <RequestedScreens
      pages={manualPages.map((src) => ({ src }))}
      completeLabel="Понятно"
      onClose={() => onManualClose?.()}
    />
  );
}

interface Published {
  list: AppScreen[];
  version: string;
}

function DueScreens() {
  const published = usePublishedScreens();
  const isSignedIn = useAuthStore(({ user }) => user !== null);
  // Also remembered here: without a working storage, closed screens would appear again at once.
  const [closed, setClosed] = useState<readonly AppScreen[]>([]);
  const shown = useMemo(
    () => (published ? findDueScreens(published, isSignedIn, closed) : []),
    [published, isSignedIn, closed],
  );
  if (!published || shown.length === 0) return null;

  const isForced = shown.some(({ type }) => type === 'force_update');
  const handleClose = () => {
    if (isForced) return;
    commitScreensShown(published.list, shown, published.version);
    setClosed([...closed, ...shown]);
  };
  return (
    <ScreensCarouselOverlay
      key={shown.map(({ id }) => id).join()}
      pages={shown.flatMap(({ images, cta }) => images.map((src) => ({ src, cta })))}
      dismissible={!isForced}
      blockingLabel="Нужно обновить приложение"
      onClose={handleClose}
    />
  );
}

/** The screens that the service shows to this version. Null where screens do not appear by themselves. */
function usePublishedScreens(): Published | null {
  const [published, setPublished] = useState<Published | null>(null);
  useEffect(() => {
    let isMounted = true;
    const load = async () => {
      const version = isMobileScreensSurface() && (await getCurrentAppVersion());
      const list = version ? await fetchAppScreens() : [];
      if (!isMounted || !version || list.length === 0) return;
      pruneStaleScreens(list, version);
      setPublished({ list, version });
    };
    void load();
    return () => {
      isMounted = false;
    };
  }, []);
  return published;
}

/** Shows one group at a time. Before signing in, users see only the screens for everybody. */
function findDueScreens({ list, version }: Published, isSignedIn: boolean, closed: readonly AppScreen[]): AppScreen[] {
  const rest = list.filter((screen) => !closed.includes(screen));
  const groups = [
    isNativeApp() && resolveForcedUpdateScreens,
    resolvePendingWelcomeScreens,
    isSignedIn && resolvePendingUpdateScreens,
    isSignedIn && resolvePendingAdvertisementScreens,
  ];
  for (const resolve of groups) {
    const due = resolve ? resolve(rest, version) : [];
    if (due.length > 0) return due;
  }
  return [];
}
