/** Links that let people into a group, a channel or a private bot. */

import { useState } from 'react';
import { getChatWebBase } from '../core/connection/bases';
import { socketApiRequest } from '../core/api/socket-request';
import { asRecord, firstOf, recordsOf, toNumber, toText } from '../core/text/values';
import { confirmAction } from '../ui/layers/confirm-action';
import { type Attempt, orRefuse } from '../chats/refusals';

export interface ChatInviteLink {
  /** Empty when the service named none. */
  id: string;
  usesCount: number;
  maxUses?: number;
  expiresAt?: string;
  /** Set once the link lets nobody in any more. */
  revokedAt?: string;
  createdAt?: string;
  url?: string;
  token?: string;
}

/** The links of a chat. Nothing is read before `load` is called, which is done whenever their section opens. */
export function useInviteLinks(chatId: string, attempt: Attempt) {
  const [current, setCurrent] = useState<ChatInviteLink | null>(null);
  const [isCreating, setCreating] = useState(false);
  const [invites, setInvites] = useState<readonly ChatInviteLink[]>([]);
  const [isLoading, setLoading] = useState(false);

  const refresh = async () => {
    const listed = await loadInviteLinks(chatId);
    setInvites((known) => withKnownAddresses(listed, known));
  };

  const load = async () => {
    setLoading(true);
    await attempt(refresh);
    setLoading(false);
  };

  const create = async () => {
    setCreating(true);
    setCurrent(null);
    await attempt(async () => {
      const invite = await createInviteLink(chatId);
      if (invite.url) setCurrent(invite);
      if (invite.id) setInvites((known) => [invite, ...known.filter(({ id }) => id !== invite.id)]);
      await refresh();
    });
    setCreating(false);
  };

  const revoke = (id: string) =>
    attempt(async () => {
      if (!(await confirmAction('Отозвать пригласительную ссылку? Она перестанет работать.'))) return;
      const before = invites;
      setInvites(before.filter((invite) => invite.id !== id));
      try {
        await revokeInviteLink(chatId, id);
      } catch (error) {
        setInvites(before);
        throw error;
      }
      setCurrent((shown) => (shown?.id === id ? null : shown));
    });

  return { inviteLink: current?.url ?? '', isCreating, invites, isLoading, load, create, revoke };
}

export async function loadInviteLinks(chatId: string): Promise<ChatInviteLink[]> {
  const loading = socketApiRequest({ path: invitesPath(chatId) });
  const { invites } = asRecord(await orRefuse('Не удалось загрузить ссылки приглашения', loading));
  return recordsOf(invites).map(readInviteLink);
}

/** Makes one more link; `url` is its whole address. */
export async function createInviteLink(chatId: string): Promise<ChatInviteLink> {
  const creating = socketApiRequest({ method: 'POST', path: invitesPath(chatId) });
  const reply = asRecord(await orRefuse('Не удалось создать ссылку приглашения', creating));
  const record = reply.invite ? asRecord(reply.invite) : reply;
  const invite = readInviteLink(record);
  return { ...invite, createdAt: invite.createdAt ?? new Date().toISOString(), url: inviteLinkFromReply(record) };
}

export async function revokeInviteLink(chatId: string, inviteId: string): Promise<void> {
  const path = `${invitesPath(chatId)}/${encodeURIComponent(inviteId)}`;
  await orRefuse('Не удалось удалить ссылку приглашения', socketApiRequest({ method: 'DELETE', path }));
}

/** The address of an invite, which the service gives whole, as a path, or only as a token. */
export function inviteLinkFromReply(invite: Record<string, unknown>): string | undefined {
  const given = toText(invite.url) || toText(invite.link)?.replace(/^\/join\//, '/invite/');
  if (!given) return inviteAddressOf(toText(invite.token));
  if (/^https?:\/\//i.test(given)) return given;
  return `${getChatWebBase()}/${given.replace(/^\/+/, '')}`;
}

export const inviteAddressOf = (token: string | undefined): string | undefined =>
  token ? `${getChatWebBase()}/invite/${token}` : undefined;

/** The service may tell a link's address only once, when it is made. */
export const withKnownAddresses = (
  listed: readonly ChatInviteLink[],
  known: readonly ChatInviteLink[],
): ChatInviteLink[] =>
  listed.map((invite) => {
    const before = known.find(({ id }) => id === invite.id);
    return { ...invite, url: invite.url ?? before?.url, token: invite.token ?? before?.token };
  });

function readInviteLink(record: Record<string, unknown>): ChatInviteLink {
  const maxUses = firstOf(record, 'maxUses', 'max_uses');
  return {
    id: toText(record.id) ?? '',
    usesCount: toNumber(firstOf(record, 'usesCount', 'uses_count')),
    maxUses: maxUses === undefined ? undefined : toNumber(maxUses),
    expiresAt: toText(firstOf(record, 'expiresAt', 'expires_at')),
    revokedAt: toText(firstOf(record, 'revokedAt', 'revoked_at')),
    createdAt: toText(firstOf(record, 'createdAt', 'created_at')),
    url: toText(record.url),
    token: toText(record.token),
  };
}

const invitesPath = (chatId: string): string => `/chats/${encodeURIComponent(chatId)}/invites`;
