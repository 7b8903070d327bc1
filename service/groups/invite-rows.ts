/*
 * Stores invite links and finds them by chat or by token. Revoking only sets a time on the row,
 * after which findInvite treats the link as missing, though invitesOf still lists it.
 */
import { randomBytes } from 'node:crypto';
import type { Service } from '../service.ts';

export interface InviteRow {
  id: number;
  chatId: number;
  token: string;
  usesCount: number;
  /**
   * Null means no limit.
   */
  maxUses: number | null;
  expiresAt: string | null;
  revokedAt: string | null;
  createdAt: string;
}

const invites = (service: Service) => service.state.table<number, InviteRow>('invites');

/** The invite links of a chat, newest first. */
export const invitesOf = (service: Service, chatId: number) =>
  [...invites(service).values()].filter((invite) => invite.chatId === chatId).reverse();

/** A link that is still valid. */
export function findInvite(service: Service, token: string): InviteRow | undefined {
  const invite = [...invites(service).values()].find((one) => one.token === token);
  if (!invite || invite.revokedAt) return undefined;
  // Both times are ISO text in UTC, so comparing the strings compares the times.
  if (invite.expiresAt && invite.expiresAt < new Date().toISOString()) return undefined;
  // With maxUses 3, the link works while usesCount is 0 to 2 and stops at 3.
  return invite.maxUses && invite.usesCount >= invite.maxUses ? undefined : invite;
}

export function createInvite(service: Service, chatId: number): InviteRow {
  // Eighteen random bytes become a token of 24 characters that fits in a URL. New links have no
  // expiry and no limit on uses.
  const invite: InviteRow = {
    id: service.state.nextId('invite'),
    chatId,
    token: randomBytes(18).toString('base64url'),
    usesCount: 0,
    maxUses: null,
    expiresAt: null,
    revokedAt: null,
    createdAt: new Date().toISOString(),
  };
  invites(service).set(invite.id, invite);
  return invite;
}
