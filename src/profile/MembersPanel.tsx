/*
 * Lists the group members it is given, each with an optional handle and a role tag, and leaves
 * loading them to the caller.
 */
import type { ChatMember } from '../core/records/chat-members';
import { entryOf } from '../core/text/values';
import { PersonLine } from '../people/PersonLine';
import { personKey } from '../people/use-people-search';
import { PeoplePart, personRow, roleTag } from './PeoplePart';

/**
 * A role without an entry here is shown under its raw name. `member` needs no entry, because the
 * list gives that role no tag at all.
 */
const ROLES: Readonly<Record<string, string>> = { owner: 'Владелец', admin: 'Админ' };

interface MembersPanelProps {
  members: readonly ChatMember[];
  loading: boolean;
  onClose: () => void;
}

/** The members of a group. */
export const MembersPanel = ({ members, loading, onClose }: MembersPanelProps) => (
  <PeoplePart title="Участники" emptyText="Нет участников" isLoading={loading} onClose={onClose}>
    {members.map(({ id, type, name, login, avatar, role }) => (
      <div key={personKey({ id, kind: type })} className={personRow}>
        <PersonLine id={id} name={name} note={login && `@${login}`} avatar={avatar} />
        {role !== 'member' && <span className={roleTag}>{entryOf(ROLES, role) ?? role}</span>}
      </div>
    ))}
  </PeoplePart>
);
