/*
 * Shows the app's version, links to its sites and stores, and a "what's new" carousel. Two queries
 * fill in what has to be fetched, and the page is usable before they finish: the package link
 * starts with a fallback address, and the news row appears only once there are pictures. The
 * version button both copies the version and counts presses towards developer mode, which is read
 * from and written to a store outside this page.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { APK_MANIFEST_URL, BUILD_DATE, DOCUMENTS_ORIGIN } from '../../config';
import { switchDeveloperMode, useDeveloperMode } from '../../core/developer-mode';
import { copyTextToClipboard } from '../../platform/browser/clipboard';
import { openExternalUrl } from '../../platform/browser/external-links';
import { fetchWhatsNewScreens } from '../../shell/carousel/app-screens';
import { ScreensCarousel } from '../../shell/carousel/ScreensCarousel';
import { Btn } from '../../ui/controls/Btn';
import { Card, CardColumns } from '../../ui/controls/Card';
import { LinkRow } from '../../ui/controls/Rows';
import { hidePicture } from '../../ui/hide-picture';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { useAppVersion } from '../use-app-version';
import { ABOUT_LINKS, findPackageUrl } from './about-links';
import styles from './About.module.css';

/**
 * Read once when the module loads, so it does not change while the app stays open.
 */
const YEAR = new Date().getFullYear();

/** The app, its version, and where to find more. */
export function AboutSection() {
  // Until the lookup is done, the manifest address stands in. findPackageUrl returns that same
  // address on failure, so the .apk row always has something to open.
  const { data: packageUrl = APK_MANIFEST_URL } = useQuery({ queryKey: ['app-package'], queryFn: findPackageUrl });
  const { data: news = [] } = useQuery({
    queryKey: ['whats-new'],
    // Joins the pictures of all screens into one flat list. The carousel takes them as its pages,
    // and the row shows their number.
    queryFn: async () => (await fetchWhatsNewScreens()).flatMap(({ images }) => images),
  });
  const [isNewsOpen, setIsNewsOpen] = useState(false);
  return (
    <CardColumns>
      <AppHead />
      <div>
        <Card>
          {ABOUT_LINKS.map(({ label, note, icon, url }) => (
            <LinkRow
              key={label}
              icon={icon}
              title={label}
              note={note}
              onClick={() => void openExternalUrl(url === APK_MANIFEST_URL ? packageUrl : url)}
            />
          ))}
        </Card>
        <Card>
          {news.length > 0 && (
            <LinkRow
              icon="info"
              title="Что нового?"
              note={`Вам это будет интересно! (${news.length})`}
              onClick={() => setIsNewsOpen(true)}
            />
          )}
          <LinkRow icon="doc" title="Документы" onClick={() => void openExternalUrl(DOCUMENTS_ORIGIN)} />
        </Card>
        <p className={styles.owner}>© {YEAR} ТАВОЛЕН. Все права защищены.</p>
      </div>
      {isNewsOpen && <ScreensCarousel manualPages={news} onManualClose={() => setIsNewsOpen(false)} />}
    </CardColumns>
  );
}

const PRESSES_TO_DEVELOP = 7;
/** After this many presses the page says how many are missing. */
const HINTED_PRESSES = 4;

/** Logo and version. Seven presses on the version turn on the developer tools. */
function AppHead() {
  const { version, build } = useAppVersion();
  const isDeveloper = useDeveloperMode();
  // Kept only while this component is mounted, so leaving the page starts the count again.
  const [presses, setPresses] = useState(0);
  // The build date stands in when there is no build number. Empty parts are left out of the
  // version button's text.
  const buildText = build ? `сборка ${build}` : BUILD_DATE;
  // After the third press this is 7 - 3 = 4, which is the first value that shows the hint. After
  // the sixth it is 1, and the hint uses the singular.
  const missing = PRESSES_TO_DEVELOP - presses;

  const handleCopy = () => void copyVersion(`Таво.Чат v${version} (${buildText})`);
  // Every press copies, also those that count towards developer mode and those made after it is
  // on.
  const handleVersion = () => {
    handleCopy();
    // Presses are not counted while the mode is on.
    if (isDeveloper) return;
    setPresses(presses + 1);
    // missing still belongs to the render before this press. On the seventh press presses is 6, so
    // missing is 1 and the mode turns on.
    if (missing === 1) switchDeveloperMode(true);
  };
  const handleOff = () => {
    switchDeveloperMode(false);
    // Without the reset the count would stay at 7 and missing at 0. Further presses would take it
    // below zero, never back to 1, and the mode could not be turned on again from here.
    setPresses(0);
  };

  return (
    <Card>
      <div className={styles.head}>
        <img src="/assets/logo.png" alt="Таво.Чат" width={72} height={72} onError={hidePicture} />
        <h3>Таво.Чат</h3>
        <button
          type="button"
          title={`Скопировать версию · ${isDeveloper ? 'Режим разработчика включён' : 'Нажмите 7 раз для режима разработчика'}`}
          className={styles.version}
          onClick={handleVersion}
        >
          {`Версия ${[version, buildText].filter(Boolean).join(' · ')}`}
        </button>
        {!isDeveloper && missing > 0 && missing <= HINTED_PRESSES && (
          <p role="status" className={styles.hint}>
            {`Ещё ${missing} ${missing === 1 ? 'нажатие' : 'нажатия'} до режима разработчика`}
          </p>
        )}
        <div className={styles.buttons}>
          {isDeveloper && (
            <Btn variant="danger" onClick={handleOff}>
              Выключить режим разработчика
            </Btn>
          )}
          <Btn variant="secondary" icon="copy" onClick={handleCopy}>
            Скопировать версию
          </Btn>
        </div>
      </div>
    </Card>
  );
}

/**
 * Reports success and failure alike in a toast, so callers need not wait for the result. All
 * presses use the same toast id.
 */
async function copyVersion(text: string): Promise<void> {
  const hasCopied = await copyTextToClipboard(text);
  showInAppToast({
    id: 'about-version-copy',
    body: hasCopied ? 'Версия скопирована' : 'Не удалось скопировать версию',
    tone: hasCopied ? 'success' : 'error',
  });
}
