/*
 * Draws the page for invitation links: one card for the link created last, and below it a card
 * with the list of links. The links, the loading flags and the callbacks come from the parent, so
 * creating or deleting a link shows up here when the props change. The state kept on this page is
 * the short "copied" mark of the copy button. Each row reports its link's id through `onDelete`.
 */
import { Btn } from '../ui/controls/Btn';
import { Card } from '../ui/controls/Card';
import { cn } from '../ui/cn';
import { useCopying } from '../ui/hooks/use-copying';
import { IconBtn } from '../ui/controls/IconBtn';
import { Notice } from '../ui/controls/Notice';
import { type ChatInviteLink, inviteAddressOf } from './invite-links-api';
import panel from './GroupSettings.module.css';
import styles from './GroupInvitesSection.module.css';

interface GroupInvitesSectionProps {
  /** The link created last while the settings are open; empty before that. */
  inviteLink: string;
  /**
   * Disables the create button and the button for another link, so a second click cannot start a
   * second request meanwhile.
   */
  linkLoading: boolean;
  invites: readonly ChatInviteLink[];
  invitesLoading: boolean;
  /** False until the links have been loaded. */
  invitesKnown: boolean;
  onCreate: () => void;
  /** Creates another link. The shown link stays valid. */
  onRegenerate: () => void;
  onDelete: (inviteId: string) => void;
}

/** Creates and deletes invitation links. */
export function GroupInvitesSection({
  inviteLink,
  linkLoading,
  invites,
  invitesLoading,
  invitesKnown,
  onCreate,
  onRegenerate,
  onDelete,
}: GroupInvitesSectionProps) {
  // The list card is absent until loading begins or the links are known. During a reload, links
  // that are already there stay visible, because the loading notice needs an empty list.
  return (
    <>
      <Card title="Ссылка-приглашение">
        {inviteLink ? (
          <div className={styles.box}>
            <p className={styles.address}>{inviteLink}</p>
            <div className={styles.actions}>
              <CopyButton key={inviteLink} text={inviteLink} />
              <Btn size="sm" variant="secondary" disabled={linkLoading} onClick={onRegenerate}>
                Новая ссылка
              </Btn>
            </div>
          </div>
        ) : (
          <div className={styles.box}>
            <Btn size="sm" icon="link" disabled={linkLoading} onClick={onCreate}>
              {linkLoading ? 'Генерация...' : 'Создать ссылку'}
            </Btn>
          </div>
        )}
      </Card>
      {(invitesKnown || invitesLoading) && (
        <Card>
          {invites.length > 0 && (
            <ul>
              {invites.map((invite) => (
                <InviteRow key={invite.id} invite={invite} onDelete={onDelete} />
              ))}
            </ul>
          )}
          {invites.length === 0 && (
            <Notice
              state={invitesLoading ? 'loading' : 'empty'}
              title={invitesLoading ? 'Загрузка ссылок...' : 'Ссылок приглашения пока нет'}
            />
          )}
        </Card>
      )}
    </>
  );
}

const COPIED_MS = 2000;

/**
 * The caller uses the link itself as the key. A new link therefore mounts a new button, and the
 * "copied" mark of the previous link does not carry over to it.
 */
function CopyButton({ text }: { text: string }) {
  const [isCopied, copy] = useCopying(COPIED_MS);
  return (
    <Btn size="sm" className={cn(isCopied && styles.copied)} onClick={() => copy(text)}>
      {isCopied ? '✓ Скопировано' : 'Копировать'}
    </Btn>
  );
}

/**
 * A revoked link may still be in the list. It gets its own style, and its delete button is
 * disabled.
 */
function InviteRow({ invite, onDelete }: { invite: ChatInviteLink; onDelete: (inviteId: string) => void }) {
  const { id, revokedAt } = invite;
  return (
    <li className={cn(styles.invite, revokedAt && styles.revoked)}>
      <span className={styles.text}>
        <span className={styles.address}>{describeAddress(invite)}</span>
        <span className={styles.note}>{describeUse(invite)}</span>
      </span>
      <IconBtn
        icon="trash"
        size={18}
        title="Удалить ссылку"
        disabled={Boolean(revokedAt)}
        className={panel.danger}
        onClick={() => onDelete(id)}
      />
    </li>
  );
}

function describeAddress({ id, url, token, revokedAt }: ChatInviteLink): string {
  // The token is tried when `url` is undefined. With no url and the token `abc`, the address ends
  // in `/invite/abc`. With neither, a text takes the place of the address.
  const address = url ?? inviteAddressOf(token);
  if (address) return address;
  return revokedAt ? `Ссылка удалена · ID ${id}` : 'URL не сохраняется';
}

function describeUse({ id, createdAt, usesCount, maxUses, revokedAt }: ChatInviteLink): string {
  // A link without a creation date is identified by its id instead.
  const made = createdAt ? new Date(createdAt).toLocaleDateString('ru-RU') : `ID ${id}`;
  // A missing or zero limit shows the bare count: 3 uses with a limit of 10 give "3 / 10", without
  // a limit "3".
  const uses = maxUses ? `${usesCount} / ${maxUses}` : usesCount;
  return `${made} · использований: ${uses}${revokedAt ? ' · отозвана' : ''}`;
}
