import { reactionEmoji } from '../../core/reactions';
import type { AudiencePerson, MessageAudience } from '../conversation-api';

export interface MessageViewer extends AudiencePerson {
  /** As emoji, without repeats, in the order of the message. */
  reactions: string[];
}

/** Joins readers and people who reacted into one list. Readers come first. */
export function mergeAudience({ readers, reactions }: MessageAudience): MessageViewer[] {
  const viewers = new Map(readers.map((reader) => [reader.id, { ...reader, reactions: [] as string[] }]));
  for (const { reaction, users } of reactions) {
    const emoji = reactionEmoji(reaction);
    for (const user of users) {
      const viewer = viewers.get(user.id) ?? { ...user, reactions: [] };
      viewers.set(user.id, viewer);
      if (!viewer.reactions.includes(emoji)) viewer.reactions.push(emoji);
    }
  }
  return [...viewers.values()];
}

export const viewerName = ({ id, username, login }: AudiencePerson): string =>
  username || login || `Пользователь ${id}`;

export const viewerInitials = ({ username, login }: AudiencePerson): string =>
  (username || login || '·').slice(0, 2).toUpperCase();
