/*
 * Draws the strip of tabs and keeps the active one in view. The parent owns the selection:
 * activeId comes in, and a press only reports an id or asks for the search. Each pack tab also
 * tells, by its badge and its label, whether the pack is installed.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { cn } from '../../ui/cn';
import { type IconName, TCIcon } from '../../ui/look/TCIcon';
import { scrollToMiddle } from '../../ui/scroll-to-middle';
import { packPictureUrl, type StickerPack } from '../sticker-urls';
import { StickerMedia } from '../StickerMedia';
import styles from './PackTabs.module.css';

/**
 * Shares the id space of the folder names, both in activeId and in onPick, so no pack may have
 * this name.
 */
export const RECENT_TAB = '__recent__';

interface PackTabsProps {
  packs: readonly StickerPack[];
  installed: ReadonlySet<string>;
  /** Null while the search is open. */
  activeId: string | null;
  /**
   * Receives the folder name of a pack, or RECENT_TAB.
   */
  onPick: (id: string) => void;
  onSearch: () => void;
}

/** The tabs above the stickers: recent ones, the search, and each pack. */
export function PackTabs({ packs, installed, activeId, onPick, onSearch }: PackTabsProps) {
  const strip = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Finds the active tab by the attribute that Tab sets, so the two must change together. The
    // effect runs after the new attribute is in the page, and again only when activeId changes, so
    // a strip scrolled by hand is left alone.
    scrollToMiddle(strip.current?.querySelector<HTMLElement>('[aria-pressed="true"]'));
  }, [activeId]);

  return (
    <div ref={strip} className={styles.tabs}>
      <Tab title="Последние стикеры" isActive={activeId === RECENT_TAB} onClick={() => onPick(RECENT_TAB)}>
        <TCIcon name="history" size={20} />
      </Tab>
      <Tab title="Поиск стикеров" isActive={activeId === null} onClick={onSearch}>
        <TCIcon name="search" size={20} />
      </Tab>
      {packs.map((pack) => {
        const isInstalled = installed.has(pack.folderName);
        // The badge has no text of its own, so the state is also put into the title and the label.
        const state = isInstalled ? 'загружен' : 'не загружен';
        return (
          <Tab
            key={pack.folderName}
            title={`${pack.name} · ${state}`}
            label={`${pack.name}, ${state}`}
            isActive={activeId === pack.folderName}
            onClick={() => onPick(pack.folderName)}
          >
            <span className={styles.picture}>
              <StickerMedia url={packPictureUrl(pack)} />
            </span>
            <Badge icon={isInstalled ? 'check' : 'down'} isOffer={!isInstalled} />
          </Tab>
        );
      })}
    </div>
  );
}

interface TabProps {
  title: string;
  /**
   * The spoken name of the tab. The title is used when it is missing.
   */
  label?: string;
  isActive: boolean;
  onClick: () => void;
  children: ReactNode;
}

const Tab = ({ title, label = title, isActive, onClick, children }: TabProps) => (
  <button
    type="button"
    title={title}
    aria-label={label}
    aria-pressed={isActive}
    className={styles.tab}
    onClick={onClick}
  >
    {children}
  </button>
);

const Badge = ({ icon, isOffer }: { icon: IconName; isOffer: boolean }) => (
  <span className={cn(styles.badge, isOffer && styles.offer)}>
    <TCIcon name={icon} size={9} />
  </span>
);
