/*
 * Renders the cards that describe a release from its manifest, plus the installed version, which
 * is read asynchronously. The first card compares the versions and lists the facts, and the second
 * lists the news and is left out when there is none. Values that are not known yet are hidden or
 * shown as a dash, so the cards can render before the download has reported a size.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { getAppVersionInfo } from '../../platform/browser/app-version';
import { type IconName, TCIcon } from '../../ui/look/TCIcon';
import type { AppUpdateManifest } from './find-update';
import { formatMegabytes } from './UpdateProgress';
import styles from './UpdateScreen.module.css';

/** Shows a release: its version and the installed one, its size and its news. */
export function ReleaseCards({ manifest, total }: { manifest: AppUpdateManifest; total: number }) {
  const { versionName, versionCode, releaseDate } = manifest;
  // Empty on the first render, so the old version and its arrow appear only after the lookup has
  // succeeded.
  const installedVersion = useInstalledVersion();
  // One list item for each line that has text: "Faster start\n\n Fixes " becomes "Faster start"
  // and "Fixes".
  const notes = manifest.notes
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);

  return (
    <>
      <section className={styles.card}>
        <div className={styles.app}>
          <Logo />
          <div className={styles.about}>
            <h3 className={styles.name}>Таво.Чат</h3>
            <p className={styles.versions}>
              {installedVersion && (
                <>
                  {installedVersion}
                  <TCIcon name="chev-r" size={14} />
                </>
              )}
              <b>{versionName}</b>
              {versionCode > 0 && ` · build ${versionCode}`}
            </p>
            <p className={styles.badges}>
              {releaseDate && <Badge icon="calendar">{releaseDate}</Badge>}
              <Badge icon="shield">Проверено</Badge>
            </p>
          </div>
        </div>
        <dl className={styles.facts}>
          <Fact label="размер" value={total > 0 && `${formatMegabytes(total)} МБ`} />
          <Fact label="версия" value={versionName} />
          <Fact label="код сборки" value={versionCode} />
        </dl>
      </section>

      {notes.length > 0 && (
        <section className={styles.card}>
          <h3 className={styles.heading}>Что нового</h3>
          <ul className={styles.notes}>
            {notes.map((note, index) => (
              <li key={index}>
                <TCIcon name="check-single" size={16} />
                {note}
              </li>
            ))}
          </ul>
        </section>
      )}
    </>
  );
}

/** The initial is shown if the picture does not load. */
function Logo() {
  // The letter is hidden from screen readers while the image is there, because the alt text
  // already names the app. After a load error the image is removed and the letter is exposed
  // instead.
  const [isMissing, setIsMissing] = useState(false);
  return (
    <span className={styles.logo}>
      <span aria-hidden={!isMissing}>Т</span>
      {!isMissing && <img src="/assets/logo.png" alt="Таво.Чат" onError={() => setIsMissing(true)} />}
    </span>
  );
}

function Badge({ icon, children }: { icon: IconName; children: ReactNode }) {
  return (
    <span className={styles.badge}>
      <TCIcon name={icon} size={14} />
      {children}
    </span>
  );
}

/**
 * Every falsy value becomes a dash: the `false` of a size while `total` is 0, an empty version,
 * and also a build number of 0.
 */
function Fact({ label, value }: { label: string; value: ReactNode }) {
  return (
    <div className={styles.fact}>
      <dt>{label}</dt>
      <dd>{value || '—'}</dd>
    </div>
  );
}

function useInstalledVersion(): string {
  const [version, setVersion] = useState('');
  useEffect(() => {
    getAppVersionInfo().then(
      (info) => setVersion(info.version),
      () => {
        // Without the installed version, only the new one is shown.
      },
    );
  }, []);
  return version;
}
