/*
 * Lays out the four gallery sections in columns under a header whose button switches between the
 * light and dark theme. The single toast host at the end displays what the sections send through
 * showInAppToast.
 */
import { useState } from 'react';
import { KitControls } from './KitControls';
import { KitLayers } from './KitLayers';
import { KitLook } from './KitLook';
import { KitPages } from './KitPages';
import { IconBtn } from '../controls/IconBtn';
import { InAppToastHost } from '../layers/InAppToastHost';
import { ScreenHeader } from '../controls/ScreenHeader';
import styles from './Kit.module.css';

/** Every control in every state, for developers. Only available in development. */
export function KitPage() {
  // Read from the document once, on the first render; undefined if the attribute is not set.
  const [theme, setTheme] = useState(() => document.documentElement.dataset.theme);

  const switchTheme = () => {
    // Anything but 'dark', including undefined, leads to 'dark' first.
    const next = theme === 'dark' ? 'light' : 'dark';
    // The attribute on the root element is the theme in force; the state only remembers it for the
    // next switch.
    document.documentElement.dataset.theme = next;
    setTheme(next);
  };

  return (
    <main className={styles.page}>
      <h1 className="visually-hidden">Таво.Чат</h1>
      <ScreenHeader
        title="Набор"
        subtitle="Все элементы во всех состояниях"
        allowContentOverlay={false}
        actions={<IconBtn icon="brush" title="Сменить тему" onClick={switchTheme} />}
      />
      <div className={styles.columns}>
        <KitLook />
        <KitControls />
        <KitLayers />
        <KitPages />
      </div>
      <InAppToastHost />
    </main>
  );
}
