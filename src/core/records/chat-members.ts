import { firstOf, firstTruthyOf, recordsOf, toText } from '../text/values';
import { readShownName } from '../text/shown-name';
import type { Chat } from './chat';

/** A person or bot in a group or channel. */
export interface ChatMember {
  id: string;
  type: 'user' | 'bot';
  name: string;
  login?: string;
  avatar?: string;
  /** "owner", "admin" or "member". */
  role: string;
}

/** How many members a chat has, as the service counts them. The chat itself holds only the first few. */
export const memberCountOf = ({ subscribers = Number.NaN, members = [] }: Chat): number =>
  subscribers >= 0 ? subscribers : members.length;

export function readChatMembers(list: unknown): ChatMember[] {
  return recordsOf(list).flatMap((record) => {
    const id = toText(firstOf(record, 'id', 'userId'));
    if (!id) return [];
    return {
      id,
      type: record.type === 'bot' ? 'bot' : 'user',
      name: readShownName(firstTruthyOf(record, 'name', 'username', 'login')) || `user${id}`,
      login: toText(record.login) || undefined,
      avatar: toText(firstTruthyOf(record, 'avatar', 'avatarUrl', 'avatar_url')),
      role: toText(record.role) || 'member',
    };
  });
}
