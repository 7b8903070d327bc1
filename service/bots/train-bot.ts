/*
 * Answers questions about trains from a fixed timetable, by command or by words in free text. The
 * times are minutes after midnight in ascending order; the first, next and last trains are all
 * found by relying on that order. The script itself is imported by bot-scripts.ts, so only types
 * are imported from there, which leaves no cycle at run time.
 */
import type { BotAnswer, BotRequest } from './bot-scripts.ts';

/** The departures of the trains in minutes after midnight. They are the same every day. */
const DEPARTURES = {
  'до Сосновой': [350, 402, 455, 530, 612, 705, 790, 872, 955, 1040, 1082, 1122, 1175, 1240, 1318],
  'до города': [322, 371, 410, 468, 545, 640, 728, 815, 900, 990, 1055, 1110, 1168, 1225, 1290, 1352],
} as const;

type Direction = keyof typeof DEPARTURES;

const SHOWN = 3;

const KEYBOARD = [
  [
    { text: '🌲 До Сосновой', callbackData: 'forest' },
    { text: '🏙 До города', callbackData: 'city' },
  ],
  [{ text: '🌙 Последние сегодня', callbackData: 'last' }],
];

export const trains = {
  commands: [
    { command: 'forest', description: 'Ближайшие до Сосновой' },
    { command: 'city', description: 'Ближайшие до города' },
    { command: 'last', description: 'Последние сегодня' },
  ],
  answer({ command, text }: BotRequest): BotAnswer[] {
    const now = new Date();
    const minute = now.getHours() * 60 + now.getMinutes();
    if (command === 'last') return [{ body: lastTrains(), keyboard: KEYBOARD }];
    // Tested before the words for the city, so a text that names both places gets the trains to
    // "Сосновой".
    if (command === 'forest' || /соснов/i.test(text)) return [{ body: nextTrains('до Сосновой', minute) }];
    if (command === 'city' || /город|домой|обратно/i.test(text)) return [{ body: nextTrains('до города', minute) }];
    return [{ body: 'Подскажу ближайшие электрички. Куда едем?', keyboard: KEYBOARD }];
  },
};

/** The next trains after this minute of the day, as one text. */
function nextTrains(direction: Direction, minute: number): string {
  // At 12:00, minute 720, this gives 790, 872 and 955: "13:10, 14:32, 15:55". A train leaving in
  // the current minute still counts.
  const next = DEPARTURES[direction].filter((departure) => departure >= minute).slice(0, SHOWN);
  if (next.length) return `${next.map(clockTime).join(', ')} ${direction}, без изменений`;
  return `Сегодня ${direction} больше ничего. Первая завтра в ${clockTime(DEPARTURES[direction][0])}`;
}

const lastTrains = () =>
  Object.entries(DEPARTURES)
    .map(([direction, times]) => `${clockTime(times.at(-1) ?? 0)} ${direction}`)
    .join('\n');

/**
 * The hour isn't padded but the minutes are: 350 becomes "5:50" and 1082 becomes "18:02".
 */
const clockTime = (minute: number) => `${Math.floor(minute / 60)}:${String(minute % 60).padStart(2, '0')}`;
