/*
 * Keeps the bots that run inside the service as plain objects: a command list and an `answer`
 * function that turns one request into a list of messages and stores nothing. In the trifles
 * script, `answer` tries the known commands first, then reads free text as a choice, and otherwise
 * falls back to the help text. A delay is only described by `afterMs`; the waiting is left to the
 * caller. The keys of `BOT_SCRIPTS` are the names that a bot row may carry in `script`.
 */
import type { BotCommand } from './bot-rows.ts';
import { trains } from './train-bot.ts';

export interface BotAnswer {
  body: string;
  /** Each button sends its data to the bot. */
  keyboard?: { text: string; callbackData: string }[][];
  /** Sent automatically after this time. */
  afterMs?: number;
}

/** A command with its text, a pressed button or a free text. */
export interface BotRequest {
  command: string;
  text: string;
  personName: string;
}

interface BotScript {
  commands: BotCommand[];
  answer(request: BotRequest): BotAnswer[];
}

const pick = <Item>(items: Item[]): Item | undefined => items[Math.floor(Math.random() * items.length)];

const KEYBOARD = [
  [
    { text: '🪙 Монетка', callbackData: 'coin' },
    { text: '🎲 Кубик', callbackData: 'dice' },
  ],
  [
    { text: '🫖 Чай, 4 минуты', callbackData: 'timer 4 Чай готов' },
    { text: '🕒 Который час', callbackData: 'time' },
  ],
];

const HELP = [
  'Вот что я умею:',
  '/coin — подбросить монетку',
  '/dice — бросить кубик',
  '/timer 4 чай — напомнить через 4 минуты',
  '/time — который час',
  'А ещё спросите: «Пицца или суши?»',
].join('\n');

const MAX_TIMER_MIN = 24 * 60;

/** Decides small questions: heads or tails, this or that, and when the tea is ready. */
const trifles: BotScript = {
  commands: [
    { command: 'start', description: 'Начать сначала' },
    { command: 'coin', description: 'Подбросить монетку' },
    { command: 'dice', description: 'Бросить кубик' },
    { command: 'timer', description: 'Напомнить через несколько минут' },
    { command: 'time', description: 'Который час' },
    { command: 'help', description: 'Что я умею' },
  ],
  answer({ command, text, personName }) {
    if (command === 'start') {
      const body = `Здравствуйте, ${personName}! Я решаю мелочи: бросаю монетку, выбираю между двумя и слежу за чайником.`;
      return [{ body, keyboard: KEYBOARD }];
    }
    if (command === 'coin') return [{ body: pick(['Орёл', 'Решка']) ?? '' }];
    if (command === 'dice') return [{ body: `Выпало: ${pick(['1', '2', '3', '4', '5', '6'])}` }];
    if (command === 'time')
      return [{ body: new Date().toLocaleTimeString('ru-RU', { hour: '2-digit', minute: '2-digit' }) }];
    if (command === 'timer') return setTimer(text);
    // "Пицца или суши?" loses its question mark and becomes "Пицца" and "суши". The spaces around
    // "или" are required, so a word that merely contains these letters isn't split.
    const choices = text.replace(/[?!.]+$/, '').split(/\s+или\s+/i);
    if (!command && choices.length > 1) return [{ body: `Я бы выбрал: ${pick(choices)?.toLowerCase()}` }];
    return [{ body: HELP, keyboard: KEYBOARD }];
  },
};

function setTimer(text: string): BotAnswer[] {
  // "4 чай" gives the count "4" and the reason "чай"; the `s` flag lets a reason run over several
  // lines. Without a leading number nothing matches, and `count` stays undefined.
  const [, count, reason] = /^(\d+)\s*(.*)$/s.exec(text) ?? [];
  const minutes = Number(count);
  // An undefined count has become NaN here, so this one test catches missing numbers as well as 0.
  // A full day, 1440 minutes, is still accepted.
  if (!minutes || minutes > MAX_TIMER_MIN) return [{ body: 'Напишите, через сколько минут напомнить: /timer 4 чай' }];
  return [
    { body: `Хорошо, напомню через ${minutes} мин.` },
    { body: `⏰ ${reason || 'Время вышло'}`, afterMs: minutes * 60_000 },
  ];
}

/** The bots that this service runs itself. */
export const BOT_SCRIPTS = { trifles, trains } satisfies Record<string, BotScript>;

export type BotScriptName = keyof typeof BOT_SCRIPTS;
