/*
 * Builds the record of a group or channel that is sent to readers who may have no session.
 * Membership fields depend on the viewer, the rest comes from the chat row. It does not check
 * access, so callers must do that first.
 */
import { isOfficialLogin } from '../people/official-accounts.ts';
import type { Service } from '../service.ts';
import type { ChatRow, UserRow } from '../state/records.ts';

/** A group or channel as a visitor sees it. */
export function publicChatFor(service: Service, viewer: UserRow | null, chat: ChatRow) {
  const member = service.chats.member(chat.id, viewer?.id);
  const official = isOfficialLogin(chat.login ?? '');
  return {
    id: chat.id,
    type: chat.type,
    title: chat.title,
    description: chat.description,
    login: chat.login,
    handle: chat.login,
    avatar: chat.avatar,
    verified: official || chat.verified === true,
    official,
    visibility: chat.visibility,
    isMember: member !== undefined,
    myRole: member?.role,
    commentsEnabled: chat.commentsEnabled === true,
    memberCount: service.chats.memberCount(chat.id),
    viewerAuthenticated: viewer !== null,
  };
}
