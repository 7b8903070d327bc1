/*
 * Works as a small router held in local state. While `page` is null the cards are shown; any other
 * value replaces them with one editing page. Rows report the page they want through `onOpen` or
 * `setPage`, and the pages get `close`, which sets null and brings the cards back. The user is
 * read from the auth store on each render, so the cards show a saved change as soon as the store
 * has it.
 */
import { useState } from 'react';
import { formatBirthDate, formatRelationship } from '../../core/records/profile-details';
import type { User } from '../../core/records/user';
import { useAuthStore } from '../../core/stores/auth-store';
import { useSettingsStore } from '../../core/stores/settings-store';
import { isNativeApp } from '../../platform/app-kind';
import { Card, CardColumns } from '../../ui/controls/Card';
import { EmojiPicture } from '../../ui/look/EmojiPicture';
import { Subpage } from '../../ui/layers/Subpage';
import { LinkRow } from '../../ui/controls/Rows';
import { PROFILE_EDITOR_SECTIONS, type ProfileEditorSectionId } from '../../profile/editor/editor-sections';
import { ProfileAccountSections } from '../../profile/editor/ProfileAccountSections';
import settings from '../Settings.module.css';
import type { SettingsPageProps } from '../settings-pages';
import type { AccountField } from './account-fields';
import { AccountAccessCard } from './AccountAccessCard';
import { AccountFieldEditor } from './AccountFieldEditor';
import { AccountHead } from './AccountHead';
import { EmojiStatusPage } from './EmojiStatusPage';
import { PersonalDetailsForm } from './PersonalDetailsForm';
import { StoredAccountsCard } from './StoredAccountsCard';
import styles from './Account.module.css';

/**
 * Strings name pages that the switch below renders. The object form carries the id of a profile
 * editor section instead: the row about oneself opens `{ profile: 'description' }`.
 */
type AccountPage = AccountField | 'emoji-status' | 'details' | { profile: ProfileEditorSectionId };

/** The user's profile, status and accounts. Each part opens its own page. */
export function AccountSection({ onOpenProfile }: SettingsPageProps) {
  const user = useAuthStore((state) => state.user);
  const [page, setPage] = useState<AccountPage | null>(null);
  const close = () => setPage(null);
  // This return has to stay below the hooks, because React needs the same hooks in the same order
  // on each render.
  if (!user) return null;

  // `typeof null` is also "object", hence the separate null check. Past this branch `page` is a
  // string or null, which lets the switch narrow it to an exact field name.
  if (page !== null && typeof page === 'object') {
    const label = PROFILE_EDITOR_SECTIONS.find(({ id }) => id === page.profile)?.label;
    return (
      <Subpage title={label} onBack={close}>
        <ProfileAccountSections section={page.profile} />
      </Subpage>
    );
  }
  switch (page) {
    // The names are crossed: the field "username" edits `user.name`, and "login" edits
    // `user.username`.
    case 'username':
      return <AccountFieldEditor field={page} value={user.name} onClose={close} />;
    case 'login':
      return <AccountFieldEditor field={page} value={user.username?.replace(/^@/, '') ?? ''} onClose={close} />;
    case 'emoji-status':
      return <EmojiStatusPage onClose={close} />;
    case 'details':
      return <PersonalDetailsForm user={user} onClose={close} />;
    // A new string in `AccountPage` needs its own case, or the component falls out of the switch
    // and returns undefined.
    case null:
      return (
        <CardColumns>
          <div>
            <AccountHead user={user} onOpenProfile={onOpenProfile} />
            {isNativeApp() && <StoredAccountsCard />}
            <OwnDataCard user={user} onOpen={setPage} />
          </div>
          <div>
            <ProfileAccountSections onOpen={(profile) => setPage({ profile })} />
            <AccountAccessCard />
          </div>
        </CardColumns>
      );
  }
}

/**
 * Summarises the stored values and changes none of them itself. The relationship and birth date
 * rows both open "details", since one form saves the two together.
 */
function OwnDataCard({ user, onOpen }: { user: User; onOpen: (page: AccountPage) => void }) {
  // A missing or empty status shows the placeholder face on the tile and "Нет" as the value.
  const emojiStatus = useSettingsStore((state) => state.settings?.extendedSettings?.emojiStatus);
  const { username, bio, relationshipStatus, relationshipPartner, birthDate } = user;
  return (
    <Card>
      <div className={settings.withKeyboard}>
        <LinkRow
          icon={
            <span className={styles.emojiTile}>
              <EmojiPicture emoji={emojiStatus || '🙂'} size={20} />
            </span>
          }
          title="Эмодзи-статус"
          note="Отображается рядом с именем"
          value={emojiStatus ? <EmojiPicture emoji={emojiStatus} /> : 'Нет'}
          onClick={() => onOpen('emoji-status')}
        />
      </div>
      <LinkRow icon="user" title="Имя" note="Видно всем собеседникам" onClick={() => onOpen('username')} />
      <LinkRow
        icon="info"
        title="О себе"
        note={bio || 'Расскажите немного о себе'}
        onClick={() => onOpen({ profile: 'description' })}
      />
      <LinkRow
        icon="qr"
        title="Логин"
        note={`Уникальный идентификатор: @${username ?? ''}`}
        onClick={() => onOpen('login')}
      />
      <LinkRow
        icon="user"
        tone="red"
        title="Семейное положение"
        note={formatRelationship(relationshipStatus, relationshipPartner)}
        onClick={() => onOpen('details')}
      />
      <LinkRow
        icon="calendar"
        tone="orange"
        title="Дата рождения"
        note={formatBirthDate(birthDate) || 'Не указана'}
        onClick={() => onOpen('details')}
      />
    </Card>
  );
}
