import type { BotCommand } from '../core/records/chat';

export const MIN_USERNAME = 4;

/** Removes all characters that logins and commands of bots may not contain. */
export const toBotWord = (text: string): string => text.replace(/[^a-z0-9_]/g, '');

/** The reason why a bot cannot be created; null when it can. */
export function findBotFault({ name, username }: { name: string; username: string }): string | null {
  if (!name) return 'Укажите имя бота';
  if (username.length < MIN_USERNAME) return 'Username должен быть не короче 4 символов';
  return username === toBotWord(username) ? null : 'Username: только строчные буквы, цифры и _';
}

/** Adds a command to the list. It replaces an older command with the same name. */
export function withCommand(commands: readonly BotCommand[], { command, description }: BotCommand): BotCommand[] {
  if (!command) return [...commands];
  const added = { command, description: description.trim() };
  const isKnown = commands.some((entry) => entry.command === command);
  return isKnown ? commands.map((entry) => (entry.command === command ? added : entry)) : [...commands, added];
}
