/*
 * Copies four fields of a bot row, renaming avatarUrl to avatar.
 */
import type { BotRow } from '../domain/bots.ts';

export function botRefOf({ id, name, username, avatarUrl }: BotRow) {
  return { id, name, username, avatar: avatarUrl };
}
