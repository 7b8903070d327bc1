/** Invitation links to a group, a channel or a private bot. */

import { orRefuse } from '../ui/layers/refusals';
import { chatPath } from '../core/api/paths';
import { socketApiRequest } from '../core/api/socket-request';
import { getChatWebBase } from '../core/connection/bases';
import { asRecord, firstOf, recordsOf, toNumber, toText } from '../core/text/values';

export interface ChatInviteLink {
  /** Empty when the service sends no id. */
  id: string;
  usesCount: number;
  /**
   * Left undefined when the service sends no limit.
   */
  maxUses?: number;
  expiresAt?: string;
  /** The time since which the link no longer works. */
  revokedAt?: string;
  createdAt?: string;
  url?: string;
  token?: string;
}

/**
 * Addresses stay as the service sent them, and a link may have none. The list then tries to build
 * one from the token.
 */
export async function loadInviteLinks(chatId: string): Promise<ChatInviteLink[]> {
  const loading = socketApiRequest({ path: invitesPath(chatId) });
  const { invites } = asRecord(await orRefuse('Не удалось загрузить ссылки приглашения', loading));
  return recordsOf(invites).map(readInviteLink);
}

/** Creates a link. `url` is its full address. */
export async function createInviteLink(chatId: string): Promise<ChatInviteLink> {
  const creating = socketApiRequest({ method: 'POST', path: invitesPath(chatId) });
  const reply = asRecord(await orRefuse('Не удалось создать ссылку приглашения', creating));
  // The service may put the link under `invite` or send its fields directly.
  const record = reply.invite ? asRecord(reply.invite) : reply;
  const invite = readInviteLink(record);
  // The new `url` comes after the spread and replaces the raw one, so a path or a token becomes a
  // full address. If the creation time is missing, the device's clock fills it in.
  return { ...invite, createdAt: invite.createdAt ?? new Date().toISOString(), url: inviteLinkFromReply(record) };
}

export async function revokeInviteLink(chatId: string, inviteId: string): Promise<void> {
  const path = `${invitesPath(chatId)}/${encodeURIComponent(inviteId)}`;
  await orRefuse('Не удалось удалить ссылку приглашения', socketApiRequest({ method: 'DELETE', path }));
}

/** The address of an invitation. The service sends a full address, a path, or only a token. */
export function inviteLinkFromReply(invite: Record<string, unknown>): string | undefined {
  // `url` comes before `link`, and the old path is rewritten in `link` alone: `/join/abc` becomes
  // `/invite/abc`.
  const given = toText(invite.url) || toText(invite.link)?.replace(/^\/join\//, '/invite/');
  if (!given) return inviteAddressOf(toText(invite.token));
  // A full address is returned unchanged, whatever the case of its scheme.
  if (/^https?:\/\//i.test(given)) return given;
  // Leading slashes are removed before the path is joined to the base, so `/invite/abc` and
  // `invite/abc` give the same address.
  return `${getChatWebBase()}/${given.replace(/^\/+/, '')}`;
}

/**
 * Gives undefined for a missing or empty token, so callers can fall back to a text instead of
 * showing an incomplete address.
 */
export const inviteAddressOf = (token: string | undefined): string | undefined =>
  token ? `${getChatWebBase()}/invite/${token}` : undefined;

/**
 * Accepts each field in camel case or snake case, and fills in an empty id so that the result has
 * a string there.
 */
function readInviteLink(record: Record<string, unknown>): ChatInviteLink {
  // Checked for `undefined` before the conversion, so that a missing limit is not turned into a
  // number.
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

const invitesPath = (chatId: string): string => chatPath(chatId, 'invites');
