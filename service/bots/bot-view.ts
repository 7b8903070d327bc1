/*
 * Reduces a bot row to its id, name, username and avatar.
 */
import type { BotRow } from './bot-rows.ts';

export function botRefOf({ id, name, username, avatarUrl }: BotRow) {
  return { id, name, username, avatar: avatarUrl };
}
