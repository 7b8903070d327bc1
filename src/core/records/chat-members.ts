import { firstOf, firstTruthyOf, recordsOf, toText } from '../text/values';
import { readShownName } from '../text/shown-name';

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
