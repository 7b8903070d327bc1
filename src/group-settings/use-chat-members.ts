import { useState } from 'react';
import { socketApiRequest } from '../core/api/socket-request';
import type { ChatMember } from '../core/records/chat-members';
import type { SearchEntry } from '../core/records/user';
import { confirmAction } from '../ui/layers/confirm-action';
import { type Attempt, orRefuse } from '../chats/refusals';
import { personKey, usePeopleSearch } from '../people/use-people-search';

interface MembersOf {
  chatId: string;
  members: readonly ChatMember[];
  changeMembers: (change: (members: ChatMember[]) => ChatMember[]) => void;
  attempt: Attempt;
}

/** Adding, removing and promoting members. The list changes once the service has agreed. */
export function useChatMembers({ chatId, members, changeMembers, attempt }: MembersOf) {
  const [showAdd, setShowAdd] = useState(false);
  const [query, setQuery] = useState('');
  const { found } = usePeopleSearch(query, PEOPLE_AND_BOTS);
  const present = new Set(members.map(memberKey));

  const addMember = (entry: SearchEntry) =>
    attempt(async () => {
      const member = await addChatMember(chatId, entry);
      changeMembers((list) => [...list.filter((one) => memberKey(one) !== memberKey(member)), member]);
      setQuery('');
      setShowAdd(false);
    });

  const removeMember = (member: ChatMember) =>
    attempt(async () => {
      if (!(await removeChatMember(chatId, member))) return;
      changeMembers((list) => list.filter((one) => memberKey(one) !== memberKey(member)));
    });

  const setRole = (member: ChatMember, role: MemberRole) =>
    attempt(async () => {
      if (!(await setChatMemberRole(chatId, member, role))) return;
      changeMembers((list) => list.map((one) => (memberKey(one) === memberKey(member) ? { ...one, role } : one)));
    });

  const results = found.filter((entry) => !present.has(personKey(entry)));
  return { showAdd, setShowAdd, query, setQuery, results, addMember, removeMember, setRole };
}

export type MemberRole = 'admin' | 'member';

export const memberKey = ({ id, type }: ChatMember): string => personKey({ id, kind: type });

export async function addChatMember(chatId: string, { id, kind, name, username, avatar }: SearchEntry) {
  const isBot = kind === 'bot';
  const body = { memberIds: [isBot ? { id: Number(id), type: 'bot' } : Number(id)] };
  const adding = socketApiRequest({ method: 'POST', path: membersPath(chatId), body });
  await orRefuse('Не удалось добавить участника', adding);
  const member: ChatMember = {
    id,
    type: isBot ? 'bot' : 'user',
    name,
    login: username || undefined,
    avatar,
    role: 'member',
  };
  return member;
}

/** Resolves with false when the user has thought better of it. */
export async function removeChatMember(chatId: string, member: ChatMember): Promise<boolean> {
  if (!(await confirmAction('Удалить участника из чата?'))) return false;
  const removing = socketApiRequest({ method: 'DELETE', path: memberPath(chatId, member), body: typeOf(member) });
  await orRefuse('Не удалось удалить участника', removing);
  return true;
}

/** Resolves with false when the user has thought better of it. */
export async function setChatMemberRole(chatId: string, member: ChatMember, role: MemberRole): Promise<boolean> {
  const question = 'Изменить права участника? Это изменит его доступ к управлению чатом.';
  if (!(await confirmAction(question))) return false;
  const body = { role, ...typeOf(member) };
  await orRefuse(
    'Не удалось изменить роль',
    socketApiRequest({ method: 'PATCH', path: memberPath(chatId, member), body }),
  );
  return true;
}

const PEOPLE_AND_BOTS = ['user', 'bot'] as const;

const membersPath = (chatId: string): string => `/chats/${encodeURIComponent(chatId)}/members`;
const memberPath = (chatId: string, { id }: ChatMember): string => `${membersPath(chatId)}/${encodeURIComponent(id)}`;
const typeOf = ({ type }: ChatMember) => (type === 'bot' ? { memberType: 'bot' } : {});
