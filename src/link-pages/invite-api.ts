/*
 * Reads invites and joins chats through the `/invites` routes. Answers are treated as unknown data
 * and converted field by field. Failed requests go through `orQuoteService` with a Russian
 * sentence for the visitor.
 */
import { orQuoteService } from '../ui/layers/refusals';
import { apiClient } from '../core/api/api-client';
import { asRecord, isRecord, toNumber, toText } from '../core/text/values';
import { readShownName } from '../core/text/shown-name';

export interface ChatInvitePreview {
  name: string;
  type: string;
  avatar?: string;
  /** Missing when the service does not count the members. */
  memberCount?: number;
  /**
   * Kept for joining, where it is the fallback if the answer names no chat.
   */
  chatId?: string;
}

export const INVALID_INVITE = 'Ссылка недействительна';

/** The chat of an invite link. */
export async function loadInvite(token: string): Promise<ChatInvitePreview | null> {
  const reply = await orQuoteService(INVALID_INVITE, apiClient.get(invitePath(token)));
  const { invite } = asRecord(reply.data);
  // Null means that the request succeeded but held no invite; the page then shows its failure
  // card.
  if (!isRecord(invite)) return null;
  return {
    name: readShownName(invite.name) ?? '',
    type: toText(invite.type) ?? '',
    avatar: toText(invite.avatar),
    memberCount: toText(invite.memberCount) === undefined ? undefined : toNumber(invite.memberCount),
    chatId: toText(invite.chatId),
  };
}

/** Joins the chat of an invite. Resolves with the page that shows it. */
export async function joinByInviteToken(token: string, expectedChatId?: string): Promise<string> {
  const reply = await orQuoteService('Не удалось присоединиться', apiClient.post(`${invitePath(token)}/join`, {}));
  // The id in the join answer wins over the one from the preview. With neither, the visitor lands
  // on the general "/m" page.
  const chatId = toText(asRecord(asRecord(reply.data).chat).id) ?? expectedChatId;
  return chatId ? `/m/${chatId}` : '/m';
}

/**
 * Encoding keeps a character such as "/" in the token from changing the path.
 */
const invitePath = (token: string): string => `/invites/${encodeURIComponent(token)}`;
