/*
 * Pins down the rules that the bot forms rely on: which characters a name may hold, which faults
 * are reported, and how a command joins a list.
 */
import { expect, it } from 'vitest';
import { findBotFault, toBotWord, withCommand } from './bot-rules';

it('takes only small letters, digits and "_" for names', () => {
  // Capitals are dropped, not made small: "M", "-" and "ы" vanish, which leaves "ybot_7".
  expect(toBotWord('My-bot_7ы')).toBe('ybot_7');
  expect(findBotFault({ name: '', username: 'abcd' })).toBe('Укажите имя бота');
  expect(findBotFault({ name: 'Бот', username: 'abc' })).toBe('Username должен быть не короче 4 символов');
  expect(findBotFault({ name: 'Бот', username: 'abcd' })).toBeNull();
});

it('keeps one entry for each command, in its old place', () => {
  const hello = { command: 'hello', description: 'Привет' };
  const list = [hello, { command: 'help', description: '' }];
  expect(withCommand(list, { command: 'hello', description: ' Здравствуйте ' })).toEqual([
    { command: 'hello', description: 'Здравствуйте' },
    { command: 'help', description: '' },
  ]);
  // An empty command changes nothing, which lets the commands card save with a blank row.
  expect(withCommand(list, { command: '', description: 'Ничего' })).toEqual(list);
});
