/*
 * Builds the settings menu as a user card followed by one card for each group of sections. The
 * groups pass through filters for developer mode, the user's own choice and the existence of a
 * page before they are drawn. Picking a row, or the user card, only reports a section id to the
 * parent, which passes the current one back as activeId.
 */
import { useDeveloperMode } from '../core/developer-mode';
import {
  BUSINESS_MENU_GROUP,
  SETTINGS_MENU_GROUPS,
  SETTINGS_SECTIONS,
  type SettingsMenuGroup,
  type SettingsMenuItem,
  type SettingsSectionId,
} from '../core/settings-sections';
import type { TileTone } from '../ui/look/IconTile';
import { LinkRow } from '../ui/controls/Rows';
import { useAuthStore } from '../core/stores/auth-store';
import { useCustomization } from '../core/stores/use-customization';
import { formatVersion } from '../platform/browser/app-version';
import { Card } from '../ui/controls/Card';
import { PlainAvatar } from '../ui/look/PlainAvatar';
import { PageFrame } from '../ui/controls/PageFrame';
import { type IconName, TCIcon } from '../ui/look/TCIcon';
import { hasSettingsPage } from './settings-pages';
import { useAppVersion } from './use-app-version';
import styles from './Settings.module.css';

interface SettingsNavProps {
  /**
   * Any string is accepted. If it matches no section in the menu, no row is marked as current.
   */
  activeId: string;
  onPick: (id: SettingsSectionId) => void;
}

/** The settings menu: the signed-in user, and the sections that the user has not hidden. */
export function SettingsNav({ activeId, onPick }: SettingsNavProps) {
  const groups = useMenuGroups();
  return (
    <PageFrame title="Настройки" subtitle="аккаунт и параметры приложения">
      <UserCard onClick={() => onPick('account')} />
      <div className={styles.cards}>
        {groups.map(({ title, items }) => (
          <Card key={title}>
            {items.map(({ id, icon, sub }) => (
              <LinkRow
                key={id}
                icon={icon as IconName}
                tone={TONES[id]}
                title={SETTINGS_SECTIONS[id].title}
                note={sub}
                isCurrent={id === activeId}
                onClick={() => onPick(id)}
              />
            ))}
          </Card>
        ))}
      </div>
    </PageFrame>
  );
}

/**
 * Sections that are not listed here get no tone, and the row falls back to its own default. The
 * table is read only while rendering, so it may stand below the component.
 */
const TONES: Partial<Record<SettingsSectionId, TileTone>> = {
  business: 'purple',
  security: 'green',
  privacy: 'green',
  notif: 'red',
  storage: 'orange',
  stickers: 'orange',
  devices: 'green',
  permissions: 'green',
  help: 'neutral',
  about: 'neutral',
};

/** The menu without the sections that the user has hidden. Only developers see the developer tools. */
function useMenuGroups(): SettingsMenuGroup[] {
  const isDeveloper = useDeveloperMode();
  const { version, build } = useAppVersion();
  const { settingsSections } = useCustomization();
  // Customization and business are added by hand, so they stay in the menu even if the user's list
  // lacks them. The Set also absorbs the duplicates when the list does contain them.
  const wanted = new Set(['customization', 'business', ...settingsSections]);
  // One developer tool removes its whole group for other users, including any ordinary section in
  // it. A section meant for everybody must therefore not share a group with these tools.
  const forEverybody = SETTINGS_MENU_GROUPS.filter(({ items }) => isDeveloper || !items.some(isDeveloperTool));
  // The business group is put first and skips the developer filter. Within a group, a section
  // stays only if it is wanted and also has a page, so no row leads nowhere. The version is joined
  // to the "about" note without a separator, so any space must come from one of the two strings.
  // Groups are dropped last, because only then is it known which ones are empty and would leave a
  // bare card.
  return [BUSINESS_MENU_GROUP, ...forEverybody]
    .map((group) => ({
      ...group,
      items: group.items
        .filter(({ id }) => wanted.has(id) && hasSettingsPage(id))
        .map((item) => (item.id === 'about' ? { ...item, sub: item.sub + formatVersion(version, build) } : item)),
    }))
    .filter(({ items }) => items.length > 0);
}

/**
 * Typed by the one field it reads, and used to judge groups rather than single rows.
 */
const isDeveloperTool = ({ id }: SettingsMenuItem): boolean => id === 'development' || id === 'bots';

function UserCard({ onClick }: { onClick: () => void }) {
  // The user can be missing, so every field below has a fallback: placeholder initials, a
  // placeholder name and an empty contact line.
  const user = useAuthStore((state) => state.user);
  const contacts = [user?.username && `@${user.username}`, user?.phone].filter(Boolean).join(' · ');
  return (
    <Card>
      <button type="button" name="user" title="Аккаунт" className={styles.user} onClick={onClick}>
        <PlainAvatar initials={user?.initials || 'ВЫ'} color={user?.color} avatar={user?.avatar} size={56} />
        <span>
          <b>{user?.name || 'Ваше имя'}</b>
          <span className={styles.contacts}>{contacts}</span>
          {/* Comes after the visible text, because voice control uses what the user can read. */}
          <span className="visually-hidden">Открыть раздел аккаунта</span>
        </span>
        <TCIcon name="chev-r" size={18} />
      </button>
    </Card>
  );
}
