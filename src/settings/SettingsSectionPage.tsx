import { isSettingsSectionId, SETTINGS_SECTION_SUBTITLES, SETTINGS_SECTION_TITLES } from '../core/settings-sections';
import { ScreenHeader } from '../ui/controls/ScreenHeader';
import { SETTINGS_PAGES, type SettingsPageProps } from './settings-pages';
import styles from './Settings.module.css';

export interface SettingsSectionPageProps extends SettingsPageProps {
  id: string;
  onBack: () => void;
}

/** One section of the settings under its header. */
export function SettingsSectionPage({ id, onBack, ...pageProps }: SettingsSectionPageProps) {
  const section = isSettingsSectionId(id) ? id : null;
  const Page = section && SETTINGS_PAGES[section];
  return (
    <div className={styles.scroller}>
      <div className={styles.column}>
        <ScreenHeader
          title={section && SETTINGS_SECTION_TITLES[section]}
          subtitle={section && SETTINGS_SECTION_SUBTITLES[section]}
          barClassName={styles.head}
          backPlacement="actions"
          onBack={onBack}
        />
        <div key={id} className={styles.page}>
          {Page && <Page {...pageProps} />}
        </div>
      </div>
    </div>
  );
}
