/*
 * Plays a family group from four days ago up to yesterday, in order of time, and then sets how the
 * chat stands for one member. Unlike the scripts that return nothing, it hands its scene back, so
 * the caller can go on working with the same chat.
 */
import { photo } from '../attachments.ts';
import type { Scene, Stage } from '../stage.ts';

export function playFamily(stage: Stage): Scene {
  const { clock, people } = stage;
  const { olshansky: lev, elena: mother, sergey: father, dasha } = people;
  const family = stage.open({ type: 'group', title: 'Семья', members: [mother, father, lev, dasha] });

  family.say(mother, clock.day(4, '10:02'), 'Кто в субботу на дачу? Яблоки сами себя не соберут');
  family.say(father, clock.day(4, '10:20'), 'Я за рулём. Выезжаем в семь');
  // Two people share this reaction, so it counts twice.
  family.say(dasha, clock.day(4, '10:21'), 'В семь УТРА?', { reactions: { '😂': [lev, mother] } });
  family.say(father, clock.day(4, '10:22'), 'Рыба просыпается в шесть. Семь — это уже уступка');
  family.say(lev, clock.day(4, '11:05'), 'Буду. Заодно починю калитку, а то она поёт');
  family.say(
    mother,
    clock.day(2, '19:30'),
    'Рецепт шарлотки, чтобы не спрашивали по очереди:\n4 яблока, 4 яйца, стакан сахара, стакан муки. 40 минут при 180°',
  );
  family.say(dasha, clock.day(2, '19:34'), 'Сохранила. Теперь я опасна', { reactions: { '❤️': [mother] } });
  family.say(father, clock.day(1, '18:10'), 'Калитка молчит. Даже скучно');
  family.say(mother, clock.day(1, '18:31'), 'Даша, покажи всем, как дом выглядит');
  family.say(dasha, clock.day(1, '18:40'), '', {
    attach: [photo('dacha', 'Дача')],
    reactions: { '❤️': [mother, father, lev] },
  });
  // Marks the chat as unread without giving a number of unread messages. keep returns the scene,
  // which is why its result can be returned directly.
  return family.keep(lev, { markedUnread: true });
}
