import { QueryClientProvider } from '@tanstack/react-query';
import { type ComponentType, Suspense } from 'react';
import { queryClient } from '../core/api/query-client';
import { usePagePath } from '../core/page-address';
import { UserThemeSync } from '../customization/UserThemeSync';
import { ErrorBoundary } from './ErrorBoundary';
import { PageError } from './PageError';
import { findPage, viewOf } from './pages';
import { ScreensCarouselSlot } from './ScreensCarouselSlot';
import { usePageHead } from './use-page-head';

/** What every page has besides its own screen, from below to above; one that fails takes nothing along. */
const BESIDE_PAGE: ComponentType[] = [UserThemeSync, ScreensCarouselSlot];

/** The frame of all pages. */
export function RootLayout() {
  const path = usePagePath();
  const page = findPage(path);
  usePageHead(page);

  return (
    <QueryClientProvider client={queryClient}>
      <ErrorBoundary view={page.errorView ?? PageError} subject={path}>
        <Suspense>{viewOf(page, path)}</Suspense>
      </ErrorBoundary>
      {BESIDE_PAGE.map((Part, index) => (
        <ErrorBoundary key={index}>
          <Suspense>
            <Part />
          </Suspense>
        </ErrorBoundary>
      ))}
    </QueryClientProvider>
  );
}
