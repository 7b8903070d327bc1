/*
 * Connects the member list, which the caller owns, with the people search and the requests that
 * change membership. Each action runs inside the attempt it is given: it waits for the request and
 * then passes changeMembers a function that edits the current list. Removing and changing a role
 * ask for confirmation first, while adding does not. Members and search results are compared by
 * one common key.
 */
import { useState } from 'react';
import type { ChatMember } from '../core/records/chat-members';
import type { SearchEntry } from '../core/records/user';
import { confirmAction } from '../ui/layers/confirm-action';
import type { Attempt } from '../chats/refusals';
import { personKey, usePeopleSearch } from '../people/use-people-search';
import { addToChat, changeRole, type MemberRole, removeFromChat } from './group-settings-api';

interface MembersOf {
  chatId: string;
  members: readonly ChatMember[];
  /**
   * Takes a function, not a finished list, so that a change is applied to the list as it is after
   * the request.
   */
  changeMembers: (change: (members: ChatMember[]) => ChatMember[]) => void;
  attempt: Attempt;
}

/** Adds, removes and promotes members. The list changes only after the service has accepted the change. */
export function useChatMembers({ chatId, members, changeMembers, attempt }: MembersOf) {
  const [showAdd, setShowAdd] = useState(false);
  const [query, setQuery] = useState('');
  const { found, failure } = usePeopleSearch(query, PEOPLE_AND_BOTS);
  // Keys of the current members, used below to leave them out of the search results.
  const present = new Set(members.map(memberKey));

  const addMember = (entry: SearchEntry) =>
    attempt(async () => {
      // A rejected request leaves the callback here, so the list, the query and the open form stay
      // as they were.
      const member = await addChatMember(chatId, entry);
      // Any entry with the same key is dropped before the member is appended, so adding someone
      // already listed moves them to the end and does not duplicate them.
      changeMembers((list) => [...list.filter((one) => memberKey(one) !== memberKey(member)), member]);
      setQuery('');
      setShowAdd(false);
    });

  const removeMember = (member: ChatMember) =>
    attempt(async () => {
      // A cancelled question ends the attempt without an error and without touching the list.
      if (!(await removeChatMember(chatId, member))) return;
      changeMembers((list) => list.filter((one) => memberKey(one) !== memberKey(member)));
    });

  const setRole = (member: ChatMember, role: MemberRole) =>
    attempt(async () => {
      if (!(await setChatMemberRole(chatId, member, role))) return;
      // Replaces only the matching member with a copy that has the new role; the order and the
      // other entries stay.
      changeMembers((list) => list.map((one) => (memberKey(one) === memberKey(member) ? { ...one, role } : one)));
    });

  const results = found.filter((entry) => !present.has(personKey(entry)));
  return { showAdd, setShowAdd, query, setQuery, results, failure, addMember, removeMember, setRole };
}

/**
 * Calls the member's type a kind, as search entries do, so that both produce comparable keys.
 */
export const memberKey = ({ id, type }: ChatMember): string => personKey({ id, kind: type });

async function addChatMember(chatId: string, { id, kind, name, username, avatar }: SearchEntry) {
  // Every kind except "bot" is stored as a user.
  const type = kind === 'bot' ? 'bot' : 'user';
  // Built from the search entry, not from the answer of the service, and it starts with the plain
  // member role. An empty username becomes a missing login.
  const member: ChatMember = { id, type, name, login: username || undefined, avatar, role: 'member' };
  await addToChat(chatId, member);
  return member;
}

/** Resolves with false when the user cancels. */
async function removeChatMember(chatId: string, member: ChatMember): Promise<boolean> {
  // The question comes before the request, so a refusal sends nothing.
  if (!(await confirmAction('Удалить участника из чата?'))) return false;
  await removeFromChat(chatId, member);
  return true;
}

/** Resolves with false when the user cancels. */
async function setChatMemberRole(chatId: string, member: ChatMember, role: MemberRole): Promise<boolean> {
  const question = 'Изменить права участника? Это изменит его доступ к управлению чатом.';
  if (!(await confirmAction(question))) return false;
  await changeRole(chatId, member, role);
  return true;
}

/**
 * Kept outside the hook, so each render passes the same array to the search.
 */
const PEOPLE_AND_BOTS = ['user', 'bot'] as const;
