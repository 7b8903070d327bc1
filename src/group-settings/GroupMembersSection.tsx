/*
 * Lists the members of a chat, with a filter, a box for adding people, and buttons for roles and
 * removal. There are two separate searches: the filter works here on the members already loaded,
 * while the text and results for adding people belong to the parent. Rows call `setRole` and
 * `removeMember` with the whole member, and the parent answers by changing `members` and
 * `busyKeys`. The complete props are passed down from the section to the rows, and each part takes
 * what it needs.
 */
import { useState } from 'react';
import type { ChatMember } from '../core/records/chat-members';
import type { SearchEntry } from '../core/records/user';
import { searchable } from '../core/text/searchable';
import { Btn } from '../ui/controls/Btn';
import { cn } from '../ui/cn';
import { Card } from '../ui/controls/Card';
import { IconBtn } from '../ui/controls/IconBtn';
import { Notice, type NoticeProps } from '../ui/controls/Notice';
import { SearchInput } from '../ui/controls/SearchInput';
import { Announced } from '../ui/controls/Announced';
import { useGrowingList } from '../ui/hooks/use-growing-list';
import { SkeletonList } from '../ui/look/Skeleton';
import { PersonLine } from '../people/PersonLine';
import type { MemberRole } from './group-settings-api';
import { memberKey } from './use-member-changes';
import { personKey } from '../people/use-people-search';
import { UserPickRow } from '../people/UserPickRow';
import { entryOf } from '../core/text/values';
import panel from './GroupSettings.module.css';
import styles from './GroupMembersSection.module.css';

interface GroupMembersSectionProps {
  members: readonly ChatMember[];
  memberCount: number;
  loading: boolean;
  /** Whether the user may add and remove members. */
  canEdit: boolean;
  /**
   * Separate from `canEdit`: somebody with `canEdit` alone gets the button for removal but not the
   * one for the role.
   */
  canAssignAdmins: boolean;
  currentUserId: string;
  /**
   * Kept by the parent, as is `query`, so the box and its text do not depend on this section
   * staying mounted.
   */
  showAdd: boolean;
  setShowAdd: (isShown: boolean) => void;
  query: string;
  setQuery: (query: string) => void;
  results: readonly SearchEntry[];
  /** Set when the search has failed. */
  failure?: NoticeProps | null;
  /** The people whose membership is being changed. */
  busyKeys: readonly string[];
  addMember: (entry: SearchEntry) => void;
  removeMember: (member: ChatMember) => void;
  setRole: (member: ChatMember, role: MemberRole) => void;
  /**
   * Without it, the members are shown as plain text instead of buttons.
   */
  onOpenMember?: (userId: string) => void;
}

/** The members of a group or channel, and its admins. */
export function GroupMembersSection(props: GroupMembersSectionProps) {
  const { memberCount, loading, canEdit, showAdd, setShowAdd } = props;
  return (
    <Card
      title={`Участники (${memberCount})`}
      action={
        canEdit && (
          <Btn size="sm" variant="soft" icon="plus" aria-expanded={showAdd} onClick={() => setShowAdd(!showAdd)}>
            Добавить
          </Btn>
        )
      }
    >
      {canEdit && showAdd && <AddBox {...props} />}
      {loading ? <SkeletonList count={5} /> : <MemberRows {...props} />}
    </Card>
  );
}

/** The list grows while the user scrolls, because a channel may have thousands of members. */
function MemberRows(props: GroupMembersSectionProps) {
  const { members } = props;
  // Local state: it is lost when the section closes, and also when `loading` replaces this list
  // with the skeleton.
  const [wanted, setWanted] = useState('');
  const words = searchable(wanted.trim()).replace(/^@/, '');
  // The line break keeps the name and the login apart, so the end of one and the start of the
  // other do not read as one word. An empty search keeps the original array.
  const found = words ? members.filter(({ name, login }) => searchable(`${name}\n${login}`).includes(words)) : members;
  // `end` has to stay on the element after the list, where it marks the end of the rows drawn so
  // far. The filter runs before this, so it also finds members whose rows are not drawn yet.
  const { shown, end } = useGrowingList(found, STEP);
  // The search field appears above 50 members. It also stays while it contains text: if a removal
  // brings 51 members down to 50, the user can still clear the filter.
  return (
    <>
      {(members.length > STEP || wanted) && (
        <div className={styles.search}>
          <SearchInput
            placeholder="Найти участника"
            aria-label="Найти участника"
            value={wanted}
            onChange={(event) => setWanted(event.target.value)}
          />
        </div>
      )}
      <Announced>{words && found.length === 0 && <Notice state="empty" title="Ничего не найдено" />}</Announced>
      <ul>
        {shown.map((member) => (
          <MemberRow key={memberKey(member)} member={member} {...props} />
        ))}
      </ul>
      <div ref={end} />
    </>
  );
}

/**
 * Both the step by which the list grows and the member count above which the search field appears.
 */
const STEP = 50;

/**
 * Shows the results exactly as the parent gives them. A failure notice does not hide results that
 * are still there.
 */
function AddBox({ query, setQuery, results, failure, addMember }: GroupMembersSectionProps) {
  return (
    <div className={styles.addBox}>
      <SearchInput
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the box was opened to search in it
        autoFocus
        placeholder="Поиск пользователей"
        aria-label="Поиск пользователей"
        value={query}
        onChange={(event) => setQuery(event.target.value)}
      />
      {failure && <Notice {...failure} />}
      {results.map((entry) => (
        <UserPickRow key={personKey(entry)} entry={entry} icon="plus" onPick={addMember} />
      ))}
    </div>
  );
}

type MemberRowProps = GroupMembersSectionProps & { member: ChatMember };

/**
 * Rows of type `user` can be opened; other members, such as bots, remain plain text.
 * `onOpenMember` is taken out here, so the actions do not receive it.
 */
function MemberRow({ member, onOpenMember, ...props }: MemberRowProps) {
  const { id, type, name, login, avatar, role } = member;
  const person = <PersonLine id={id} name={name} note={login && `@${login}`} avatar={avatar} />;
  return (
    <li className={styles.row}>
      {type === 'user' && onOpenMember ? (
        <button type="button" className={styles.person} onClick={() => onOpenMember(id)}>
          {person}
        </button>
      ) : (
        <span className={styles.person}>{person}</span>
      )}
      <span className={cn(styles.role, !entryOf(ROLE_LABELS, role) && styles.plain)}>
        {entryOf(ROLE_LABELS, role) ?? 'Участник'}
      </span>
      <MemberActions member={member} {...props} />
    </li>
  );
}

/**
 * A role without an entry here is shown as "Участник" in the plain style.
 */
const ROLE_LABELS: Record<string, string | undefined> = { owner: 'Владелец', admin: 'Админ' };

/** There are no actions for the owner and for the user's own entry. */
function MemberActions({
  member,
  canEdit,
  canAssignAdmins,
  currentUserId,
  busyKeys,
  removeMember,
  setRole,
}: Omit<MemberRowProps, 'onOpenMember'>) {
  const { id, type, name, role } = member;
  // The type is compared as well, so a bot with the same id as the user does not count as the
  // user's own entry.
  const isSelf = type === 'user' && id === currentUserId;
  // Blocks the buttons of this member alone; the other rows remain usable during the change.
  const disabled = busyKeys.includes(memberKey(member));
  const isAdmin = role === 'admin';
  // Names what the click will do, not the current role. The `aria-label` adds the member's name,
  // because the same button is repeated in many rows.
  const change = isAdmin ? 'Снять с роли' : 'Назначить админом';
  if (!canEdit || isSelf || role === 'owner') return null;
  return (
    <span className={styles.actions}>
      {canAssignAdmins && (
        <IconBtn
          icon={isAdmin ? 'close' : 'check-sq'}
          size={18}
          disabled={disabled}
          title={change}
          aria-label={`${change}: ${name}`}
          onClick={() => setRole(member, isAdmin ? 'member' : 'admin')}
        />
      )}
      <IconBtn
        icon="trash"
        size={18}
        disabled={disabled}
        title="Удалить"
        aria-label={`Удалить: ${name}`}
        className={panel.danger}
        onClick={() => removeMember(member)}
      />
    </span>
  );
}
