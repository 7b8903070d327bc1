/*
 * Renders one navigation for both window widths: the items for wide windows and the tabs for
 * phones are all in the markup, and style classes tell them apart. The user's customization and
 * `hasSection` decide which items appear, and the rest stay reachable through the sections menu.
 * The component does not switch routes itself but reports choices through `onRoute` and
 * `onOpenServices`. It does own the state of the menu, which passes through a closing phase before
 * it is removed.
 */
import { useEffect, useRef, useState } from 'react';
import { onAppEvent } from '../core/events';
import { BOTTOM_TAB_CANDIDATES, DESKTOP_NAV_ITEMS, type SidebarMenuItem } from '../core/sections';
import { useAuthStore } from '../core/stores/auth-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { useCustomization } from '../core/stores/use-customization';
import { runWhenIdle } from '../platform/browser/idle';
import { cn } from '../ui/cn';
import { lateDialog } from '../ui/layers/late';
import { EmojiPicture } from '../ui/look/EmojiPicture';
import { PlainAvatar } from '../ui/look/PlainAvatar';
import { RailButton } from './RailButton';
import type { ShellRoute } from './shell-state';
import { useUnreadCount } from './use-unread-count';
import styles from './Sidebar.module.css';

const SidebarSectionsMenu = lateDialog(() =>
  import('./SidebarSectionsMenu').then((module) => module.SidebarSectionsMenu),
);

/** How long the menu takes to disappear. */
const CLOSING_MS = 160;

interface SidebarProps {
  route: ShellRoute;
  onRoute: (route: ShellRoute | 'saved') => void;
  /** Opens the services menu. */
  onOpenServices?: () => void;
  /** Whether a section has a screen. Sections without a screen are not shown. */
  hasSection: (id: string) => boolean;
}

/** The navigation: a column beside a wide window, or a floating bar at the bottom of a phone. */
export function Sidebar({ route, onRoute, onOpenServices, hasSection }: SidebarProps) {
  const menuButton = useRef<HTMLButtonElement>(null);
  // 'closing' keeps the menu mounted while it fades. The cycle is 'closed', 'open', 'closing', and
  // after `CLOSING_MS` 'closed' again.
  const [menu, setMenu] = useState<'closed' | 'open' | 'closing'>('closed');
  const isMenuOpen = menu === 'open';
  const unread = useUnreadCount();
  const [isKeyboardOpen, setIsKeyboardOpen] = useState(false);
  // A height of 0 means that the keyboard is gone.
  useEffect(() => onAppEvent('chat-keyboard', ({ height }) => setIsKeyboardOpen(height > 0)), []);

  const { navigation, bottomTabs } = useCustomization();
  // The first item must be the chats: it gets the unread count, and no setting hides it.
  const [chats, ...others] = DESKTOP_NAV_ITEMS;
  const wideItems = others.filter(({ id }) => navigation[id] && hasSection(id));
  // Keeps the order that the user chose. An id without a candidate becomes an empty array, which
  // `flatMap` drops.
  const tabs = bottomTabs.flatMap((id) => BOTTOM_TAB_CANDIDATES.find((item) => item.id === id) ?? []);
  const phoneTabs = tabs.filter(({ id }) => hasSection(id));
  // True when no phone tab stands for the route, so that the menu button is marked in its place.
  const isBesideTabs = route !== 'chats' && !phoneTabs.some(({ id }) => id === route);
  // The same for a wide window, which has a settings button and other items. Example: 'calendar'
  // is among the wide items but not among the tabs. Then `isBesideTabs` is true and this is false,
  // so the menu button gets 'on-phone' instead of true.
  const isBesideRail = isBesideTabs && route !== 'settings' && !wideItems.some(({ id }) => id === route);

  useEffect(() => {
    if (menu !== 'closing') return;
    // If the menu is opened again within the 160 ms, the cleanup stops this timer. Otherwise it
    // would remove the menu that has just been opened.
    const timer = setTimeout(() => setMenu('closed'), CLOSING_MS);
    return () => clearTimeout(timer);
  }, [menu]);

  // Fetches the menu's code ahead of the first press, without competing with the start of the
  // page.
  useEffect(() => runWhenIdle(() => void SidebarSectionsMenu.preload()), []);

  // 'services' is not a route but a panel above the current one, so it must not reach `onRoute`.
  // The phone tabs and the menu share this function.
  const choose = (id: SidebarMenuItem['id']) => (id === 'services' ? onOpenServices?.() : onRoute(id));

  return (
    <nav className={cn(styles.rail, isKeyboardOpen && styles.beneathKeyboard)} aria-label="Разделы">
      <a
        href="/m"
        className={styles.logo}
        aria-label="На главную"
        onClick={(event) => {
          // Stops the browser from loading the address anew. The link still works when it is
          // opened in another tab.
          event.preventDefault();
          onRoute('chats');
        }}
      >
        <img src="/assets/logo.png" alt="Таво.Чат" width={40} height={40} />
      </a>
      <RailButton item={chats} count={unread} isActive={route === 'chats'} onClick={() => onRoute('chats')} />
      {wideItems.map((item) => (
        <RailButton
          key={item.id}
          item={item}
          className={styles.wideOnly}
          isActive={route === item.id}
          onClick={() => onRoute(item.id)}
        />
      ))}
      {phoneTabs.map((item) => (
        <RailButton
          key={item.id}
          item={item}
          className={styles.narrowOnly}
          isActive={route === item.id}
          onClick={() => choose(item.id)}
        />
      ))}
      <RailButton
        ref={menuButton}
        item={MENU}
        isActive={isMenuOpen || isBesideRail || (isBesideTabs && 'on-phone')}
        aria-haspopup="dialog"
        aria-expanded={isMenuOpen}
        onClick={() => setMenu(isMenuOpen ? 'closing' : 'open')}
      />
      <span className={styles.spacer} />
      {hasSection('settings') && (
        <RailButton
          item={SETTINGS}
          className={styles.wideOnly}
          isActive={route === 'settings'}
          onClick={() => onRoute('settings')}
        />
      )}
      <OwnAvatar onClick={hasSection('settings') ? () => onRoute('settings') : undefined} />
      {menu !== 'closed' && (
        <SidebarSectionsMenu
          open={isMenuOpen}
          triggerRef={menuButton}
          hasSection={hasSection}
          onChoose={choose}
          onClose={() => setMenu('closing')}
        />
      )}
    </nav>
  );
}

const MENU = { id: 'sections', icon: 'grid', label: 'Меню' } as const;
const SETTINGS = { id: 'settings', icon: 'settings', label: 'Настройки' } as const;

function OwnAvatar({ onClick }: { onClick?: () => void }) {
  const user = useAuthStore((state) => state.user);
  const emojiStatus = useSettingsStore((state) => state.settings?.extendedSettings?.emojiStatus);
  // With `||`, an empty name gets the substitute, too.
  const name = user?.name || 'Профиль';
  return (
    <span className={styles.avatar} title={name}>
      <PlainAvatar
        initials={user?.initials || 'ТЧ'}
        color={user?.color}
        avatar={user?.avatar}
        label={name}
        onClick={onClick}
      >
        {emojiStatus && (
          <span className={styles.emojiStatus}>
            <EmojiPicture emoji={emojiStatus} size={12} />
          </span>
        )}
      </PlainAvatar>
    </span>
  );
}
