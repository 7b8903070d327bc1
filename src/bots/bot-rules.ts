import type { BotCommand } from '../core/records/chat';

export const MIN_USERNAME = 4;

/** What logins and commands of bots may consist of; typing leaves everything else out. */
export const toBotWord = (text: string): string => text.replace(/[^a-z0-9_]/g, '');

/** Why a bot cannot be made like this. */
export function findBotFault({ name, username }: { name: string; username: string }): string | null {
  if (!name) return 'Укажите имя бота';
  if (username.length < MIN_USERNAME) return 'Username должен быть не короче 4 символов';
  return username === toBotWord(username) ? null : 'Username: только строчные буквы, цифры и _';
}

/** The list with one more command, which replaces an older one of that name. */
export function withCommand(commands: readonly BotCommand[], { command, description }: BotCommand): BotCommand[] {
  if (!command) return [...commands];
  const added = { command, description: description.trim() };
  const isKnown = commands.some((entry) => entry.command === command);
  return isKnown ? commands.map((entry) => (entry.command === command ? added : entry)) : [...commands, added];
}
