import { useEffect } from 'react';
import { ME_QUERY } from '../auth/current-user-query';
import { queryClient } from '../core/api/query-client';
import { isSettingsSectionId, SETTINGS_SECTIONS } from '../core/settings-sections';
import { PageFrame } from '../ui/controls/PageFrame';
import { ErrorBoundary } from '../ui/layers/ErrorBoundary';
import { ScreenError } from '../ui/layers/ScreenError';
import { SETTINGS_PAGES, type SettingsPageProps } from './settings-pages';

interface SettingsSectionPageProps extends SettingsPageProps {
  id: string;
  onBack: () => void;
}

const RECENT_MS = 5000;

/** One section of the settings under its header. When it fails, "back" still leads to the others. */
export function SettingsSectionPage({ id, onBack, ...pageProps }: SettingsSectionPageProps) {
  const section = isSettingsSectionId(id) ? id : null;
  const Page = section && SETTINGS_PAGES[section];
  // The user may have changed the settings on another device.
  useEffect(() => void queryClient.prefetchQuery({ ...ME_QUERY, staleTime: RECENT_MS }), [id]);
  return (
    <PageFrame
      key={id}
      title={section && SETTINGS_SECTIONS[section].title}
      subtitle={section && SETTINGS_SECTIONS[section].subtitle}
      // Its page has a single card.
      narrow={section === 'emergency'}
      onBack={onBack}
    >
      <ErrorBoundary view={ScreenError}>{Page && <Page {...pageProps} />}</ErrorBoundary>
    </PageFrame>
  );
}
