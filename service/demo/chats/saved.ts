/*
 * Fills Лев's chat with himself with different kinds of messages, such as a picture, a text file
 * and a forwarded post, then pins one message and the chat itself.
 */
import { photo, textFile, tune } from '../attachments.ts';
import type { Stage } from '../stage.ts';

/**
 * The total is typed by hand: 11 200 + 18 600 + 4 350 + 2 900 + 3 000 = 40 050. Change it together
 * with the rows.
 */
const ESTIMATE = `Смета: стенд на выставку

Фанера 18 мм, 4 листа      11 200
Ясень, доска               18 600
Краска и воск               4 350
Петли, уголки, крепёж       2 900
Доставка                    3 000
-----------------------------------
Итого                      40 050
`;

/** Лев's notes to himself. */
export function playSaved(stage: Stage): void {
  const { clock, people } = stage;
  const { olshansky: lev, vera } = people;
  const saved = stage.open({ type: 'saved', members: [lev] });

  saved.say(lev, clock.day(9, '23:10'), 'Для мастерской по утрам', { attach: [tune] });
  saved.say(lev, clock.day(5, '08:40'), '', { attach: [photo('plan', 'План павильона')] });
  saved.say(lev, clock.day(4, '21:00'), 'Смета на стенд', { attach: [textFile('Смета.txt', ESTIMATE)] });
  saved.say(lev, clock.day(3, '13:00'), 'Паром по будням: 7:20, 9:00, 13:40, 18:10', { forwardedFrom: vera });
  // Kept in a variable because this message is pinned below.
  const list = saved.say(lev, clock.day(1, '09:15'), 'Купить:\n— воск тёмный\n— наждачка 240\n— чай\n— ещё чай');
  saved.say(lev, clock.today(89), 'Размеры ниши: 1840 × 620 × 410');
  saved.pinned.push(list);
  saved.keep(lev, { pinnedAt: clock.day(11, '12:00') });
}
