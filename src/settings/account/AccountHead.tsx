/*
 * Draws the large avatar, name and login at the top of the account section, with up to two buttons
 * beneath. Missing initials and an empty name get placeholders, while a missing login removes its
 * line and the site button.
 */
import { PROFILE_WEB_ORIGIN } from '../../config';
import type { User } from '../../core/records/user';
import { openExternalUrl } from '../../platform/browser/external-links';
import { Btn } from '../../ui/controls/Btn';
import { Card } from '../../ui/controls/Card';
import { PlainAvatar } from '../../ui/look/PlainAvatar';
import styles from './Account.module.css';

interface AccountHeadProps {
  user: User;
  /**
   * Without this handler the profile button is not drawn.
   */
  onOpenProfile?: () => void;
}

/** The user as others see them, with links to the full profile. */
export function AccountHead({ user, onOpenProfile }: AccountHeadProps) {
  const { name, username, initials, color, avatar } = user;
  const login = username?.replace(/^@/, '');
  return (
    <Card>
      <div className={styles.head}>
        <PlainAvatar initials={initials || '??'} color={color} avatar={avatar} size={100} />
        <b className={styles.name}>{name || '—'}</b>
        {login && <span className={styles.login}>@{login}</span>}
        <div className={styles.buttons}>
          {onOpenProfile && (
            <Btn size="sm" icon="eye" onClick={onOpenProfile}>
              Мой профиль
            </Btn>
          )}
          {login && (
            <Btn
              size="sm"
              variant="soft"
              icon="globe"
              onClick={() => void openExternalUrl(`${PROFILE_WEB_ORIGIN}/${encodeURIComponent(login)}`)}
            >
              На сайте
            </Btn>
          )}
        </div>
      </div>
    </Card>
  );
}
