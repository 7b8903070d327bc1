/*
 * Lists the accounts stored on the device, each with a sign-out button and, unless it is the
 * active one, a switch button. Switching and adding an account both pass through `mayLeave` first,
 * because they leave the current page. The list follows an app event, so accounts added or removed
 * elsewhere appear without reopening the card.
 */
import { useEffect, useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
import { redirectToSso } from '../../auth/auth-api';
import { lossByLeaving } from '../../auth/loss-by-leaving';
import { switchAccountAndOpen } from '../../auth/switch-account';
import { prepareForNewAccountLogin } from '../../core/account/auth-token';
import { onAppEvent } from '../../core/events';
import type { StoredAccount } from '../../core/records/user';
import { listStoredAccounts } from '../../core/account/stored-accounts';
import { useAuthStore } from '../../core/stores/auth-store';
import { firstTwoLetters } from '../../core/text/initials';
import { Card } from '../../ui/controls/Card';
import { Btn } from '../../ui/controls/Btn';
import { confirmAction, tellUser } from '../../ui/layers/confirm-action';
import { PlainAvatar } from '../../ui/look/PlainAvatar';
import { LinkRow, Row } from '../../ui/controls/Rows';
import { useSignOut } from './use-sign-out';

/** The accounts of this phone. The user can switch to each of them or sign it out. */
export function StoredAccountsCard() {
  const accounts = useStoredAccounts();
  const ownId = useAuthStore((state) => state.user?.id);
  // The id of the account being switched to. While it is set, the switch buttons of all rows are
  // disabled, so two switches can't overlap once one has started.
  const [switchingTo, setSwitchingTo] = useState<string | null>(null);
  const { askToSignOut, isLeaving } = useSignOut();

  // Nothing changes if the user declines to leave. The busy state is set only after that answer,
  // so the dialog doesn't leave a button stuck on "...".
  const handleSwitch = async (accountId: string) => {
    if (!(await mayLeave())) return;
    setSwitchingTo(accountId);
    try {
      await switchAccountAndOpen(accountId, () => '/m');
    } catch (error) {
      await tellUser('Аккаунт не сменился', messageOf(error, 'Попробуйте ещё раз'));
    }
    // Reached after a success and after a reported failure alike, which enables the buttons again.
    setSwitchingTo(null);
  };

  return (
    <Card>
      {accounts.map((account) => {
        const { id, name, initials, avatar } = account;
        const isOwn = id === ownId;
        const handle = handleOf(account);
        return (
          <Row
            key={id}
            icon={<PlainAvatar initials={initials || firstTwoLetters(name)} avatar={avatar} />}
            title={name}
            note={handle + (isOwn ? ' · активен' : '')}
          >
            {!isOwn && (
              <Btn size="sm" disabled={switchingTo !== null} onClick={() => void handleSwitch(id)}>
                {switchingTo === id ? '...' : 'Войти'}
              </Btn>
            )}
            <Btn
              size="sm"
              variant="secondary"
              disabled={isLeaving(id)}
              onClick={() => void askToSignOut(id, `${name} (${handle})`)}
            >
              {isLeaving(id) ? '...' : 'Выйти'}
            </Btn>
          </Row>
        );
      })}
      <LinkRow
        icon="user"
        title="Добавить аккаунт"
        note="Новый TavToken будет сохранён отдельно от текущего"
        onClick={() => void addAccount()}
      />
    </Card>
  );
}

const handleOf = ({ id, username }: StoredAccount): string => (username ? `@${username}` : `ID ${id}`);

/** The other account starts with a new page. */
async function mayLeave(): Promise<boolean> {
  // With nothing to lose the answer is true and no dialog appears.
  const loss = lossByLeaving();
  return !loss || confirmAction(`Сменить аккаунт? ${loss}`, 'Сменить');
}

/**
 * The preparation must finish before the redirect, which leads away from this page. If it fails,
 * the redirect doesn't happen.
 */
async function addAccount(): Promise<void> {
  if (!(await mayLeave())) return;
  await prepareForNewAccountLogin();
  await redirectToSso();
}

/**
 * The function is passed to `useState` uncalled, so the first read happens once, on mount. Later
 * reads come from the event, and what `onAppEvent` returns becomes the effect's cleanup.
 */
function useStoredAccounts(): StoredAccount[] {
  const [accounts, setAccounts] = useState(listStoredAccounts);
  useEffect(() => onAppEvent('chat-accounts-changed', () => setAccounts(listStoredAccounts())), []);
  return accounts;
}
