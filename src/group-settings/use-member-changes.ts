/*
 * Runs membership edits through one sequence: a question to the user where the change affects an
 * existing member, a busy mark for the person, the request to the service, then a rewrite of the
 * list through `changeMembers`. The caller owns the list; the state kept here is the people search
 * and the busy keys. Search entries and members are compared by a shared key made of id and type,
 * which is how the search results can leave out people who are already in the chat or are being
 * changed.
 */
import { useState } from 'react';
import type { ChatMember } from '../core/records/chat-members';
import type { SearchEntry } from '../core/records/user';
import { confirmAbout } from '../ui/layers/confirm-action';
import type { Attempt } from '../ui/layers/use-refusals';
import { personKey, usePeopleSearch } from '../people/use-people-search';
import { addToChat, changeRole, type MemberRole, removeFromChat } from './group-settings-api';

interface MembersOf {
  chatId: string;
  members: readonly ChatMember[];
  /**
   * Takes a function of the current list, not a finished list, because the list may have changed
   * while a request was running.
   */
  changeMembers: (change: (members: ChatMember[]) => ChatMember[]) => void;
  attempt: Attempt;
}

/** Adds, removes and promotes members. The list changes only after the service has accepted the change. */
export function useMemberChanges({ chatId, members, changeMembers, attempt }: MembersOf) {
  const [{ showAdd, query }, setSearch] = useState(CLOSED);
  const setShowAdd = (isShown: boolean) => setSearch((search) => ({ ...search, showAdd: isShown }));
  const setQuery = (text: string) => setSearch((search) => ({ ...search, query: text }));
  const { found, failure } = usePeopleSearch(query, PEOPLE_AND_BOTS);
  const present = new Set(members.map(memberKey));
  /** The people whose membership is being changed. They cannot be pressed again. */
  const [busyKeys, setBusyKeys] = useState<readonly string[]>([]);

  // Keeps `key` busy exactly while `work` runs. `finally` frees it after a failure too, and the
  // error still goes on to `attempt`.
  const changeMember = (key: string, work: () => Promise<void>) =>
    attempt(async () => {
      // Updates through a function, since changes for several people can overlap and each must
      // keep the keys of the others.
      setBusyKeys((keys) => [...keys, key]);
      await work().finally(() => setBusyKeys((keys) => keys.filter((other) => other !== key)));
    });

  const addMember = (entry: SearchEntry) =>
    changeMember(personKey(entry), async () => {
      const member = await addChatMember(chatId, entry);
      // An entry with the same key is dropped first. If a reload has already brought the person
      // in, the list still holds them once, at the end.
      changeMembers((list) => [...list.filter((one) => memberKey(one) !== memberKey(member)), member]);
      // On a slow line, the user may already be looking for the next one.
      setSearch((search) => (search.query === query ? CLOSED : search));
    });

  /** Of namesakes, only the login tells who is meant. */
  const nameOf = ({ name, login }: ChatMember): string =>
    login && members.filter((one) => one.name === name).length > 1 ? `${name} (@${login})` : name;

  const removeMember = async (member: ChatMember) => {
    if (!(await confirmAbout(nameOf(member), 'Удалить участника из чата?'))) return;
    // The busy mark is set after the question, so cancelling leaves no trace.
    await changeMember(memberKey(member), async () => {
      await removeFromChat(chatId, member);
      changeMembers((list) => list.filter((one) => memberKey(one) !== memberKey(member)));
    });
  };

  const setRole = async (member: ChatMember, role: MemberRole) => {
    if (!(await confirmAbout(nameOf(member), 'Изменить права участника? Это изменит его доступ к управлению чатом.')))
      return;
    await changeMember(memberKey(member), async () => {
      await changeRole(chatId, member, role);
      changeMembers((list) => list.map((one) => (memberKey(one) === memberKey(member) ? { ...one, role } : one)));
    });
  };

  // The busy check hides a person whose addition is still running and who is therefore not yet in
  // `present`.
  const results = found.filter((entry) => !present.has(personKey(entry)) && !busyKeys.includes(personKey(entry)));
  return { showAdd, setShowAdd, query, setQuery, results, failure, busyKeys, addMember, removeMember, setRole };
}

export const memberKey = ({ id, type }: ChatMember): string => personKey({ id, kind: type });

/**
 * Builds the member from the search entry, not from the service's answer. A kind other than 'bot'
 * counts as 'user', and an empty username becomes a missing login.
 */
async function addChatMember(chatId: string, { id, kind, name, username, avatar }: SearchEntry) {
  const type = kind === 'bot' ? 'bot' : 'user';
  const member: ChatMember = { id, type, name, login: username || undefined, avatar, role: 'member' };
  await addToChat(chatId, member);
  return member;
}

/**
 * Serves as the first state and as the reset after an addition, so the panel and its text are
 * cleared together.
 */
const CLOSED = { showAdd: false, query: '' };
const PEOPLE_AND_BOTS = ['user', 'bot'] as const;
