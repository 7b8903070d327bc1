/*
 * Plays quieter chats: short private talks, a group with two polls, and two talks between other
 * people. Each chat is opened first, then its lines are said from oldest to newest, and keep comes
 * last where one person's state matters. Times are relative to the clock.
 */
import { photo, sharedWay, sticker } from '../attachments.ts';
import type { Stage } from '../stage.ts';

/** Chats further down in the list, with few messages. */
export function playOthers(stage: Stage): void {
  const { clock, people } = stage;
  const { olshansky: lev, timur, pavel, gleb, nina, dasha, anna, igor, marina } = people;

  const forge = stage.talk(lev, timur);
  forge.say(lev, clock.day(1, '17:05'), 'Тимур, завтра смогу забрать уголки?');
  forge.say(timur, clock.day(1, '17:22'), 'Да, но меня не будет с утра');
  forge.say(timur, clock.day(1, '17:23'), 'Ключ от мастерской у вахтёра');

  const armchair = stage.talk(lev, pavel);
  armchair.say(lev, clock.day(3, '10:15'), 'Кресло выехало, Игорь позвонит за полчаса');
  armchair.say(pavel, clock.day(3, '15:48'), '', {
    attach: [photo('chair', 'Кресло на месте')],
    reactions: { '❤️': [lev] },
  });
  armchair.say(pavel, clock.day(3, '15:49'), 'Спасибо, кресло доехало целым!');

  const boat = stage.talk(lev, gleb);
  // A friend request is an ordinary message that is told apart by its clientId. The id in it is
  // that of lev, who receives the request, not of gleb, who sends it: for a recipient with id 5 it
  // reads "friendreq:5:1".
  boat.say(gleb, clock.day(5, '19:02'), '👋 Предлагает добавить вас в друзья', {
    clientId: `friendreq:${lev.id}:1`,
  });
  boat.say(
    gleb,
    clock.day(5, '19:03'),
    'Лев, это Глеб с причала. Возьмётесь за новую палубу? Старая помнит ещё моего деда',
  );
  // Sent at 19:10 with an end at 19:25, so the sharing lasted fifteen minutes and was over before
  // lev answers at 19:30. The end also serves as the time of the last update.
  boat.say(gleb, clock.day(5, '19:10'), '', { attach: [sharedWay(61.0294, 30.1188, clock.day(5, '19:25'))] });
  boat.say(lev, clock.day(5, '19:30'), 'Возьмусь. Посмотрим в выходные, прихватите рулетку и дедовы чертежи');
  boat.say(gleb, clock.day(5, '19:31'), 'Чертежи были на обоях. Обои переклеили', { reactions: { '😂': [lev] } });

  const house = stage.talk(lev, nina);
  house.say(
    nina,
    clock.day(6, '13:10'),
    'Лев, здравствуйте. Перила на третьем этаже опять шатаются, посмотрите, пожалуйста',
  );
  house.say(lev, clock.day(6, '13:25'), 'Здравствуйте, Нина Фёдоровна! Зайду после шести');
  house.say(nina, clock.day(6, '19:44'), 'Стоят как новые. Пирог на подоконнике, с капустой');

  const lessons = stage.talk(lev, dasha);
  lessons.say(dasha, clock.day(8, '18:00'), 'Запиши меня к себе на станок, хочу вырезать печатки для занятий');
  lessons.say(
    lev,
    clock.day(8, '18:11'),
    'Во вторник свободно. Волосы убрать, рукава закатать, смелость взять с собой',
  );
  lessons.say(dasha, clock.day(8, '18:12'), '', { attach: [sticker('tavo', 'work')] });

  const trip = stage.open({
    type: 'group',
    title: 'Поход на Ладогу',
    description: 'Три дня, две лодки, один котелок',
    members: [gleb, lev, anna, igor],
  });
  trip.say(gleb, clock.day(20, '20:00'), 'Вернулись все, котелок тоже. Фото скидываем сюда');
  // Both pictures belong to one message.
  trip.say(anna, clock.day(20, '21:30'), 'Лучшее из трёх дней', {
    attach: [photo('forest', 'Лес'), photo('lake', 'Закат')],
  });
  // A poll that is already over: it closes at 08:00 on the morning after it was posted. Each
  // option pairs its label with the people who chose it. The voters are listed even though the
  // poll is anonymous, and each of the four members appears once, since it does not allow several
  // choices.
  trip.say(gleb, clock.day(20, '21:45'), '', {
    poll: {
      question: 'Чей черёд мыть котелок?',
      anonymous: true,
      allowRevote: false,
      closedAt: clock.day(19, '08:00'),
      options: [
        ['Кто последний ел', [anna, igor]],
        ['Кто его нёс', [lev]],
        ['Дождя', [gleb]],
      ],
    },
  });
  // With multiple set, one person may stand under several options, as gleb does here. The last
  // option has an empty list, which gives a choice without votes. lev is in none of the lists, so
  // he has not voted. The cover takes the same kind of function as attach, not a finished record.
  trip.say(anna, clock.day(20, '22:10'), '', {
    poll: {
      question: 'Куда в следующий раз?',
      description: 'Можно выбрать несколько мест, но один раз: передумать не получится.',
      cover: photo('ferry', 'Паром'),
      multiple: true,
      allowRevote: false,
      options: [
        ['На острова', [anna, gleb]],
        ['Вверх по реке', [gleb]],
        ['На дачу ко Льву', []],
      ],
    },
  });
  trip.say(igor, clock.day(19, '09:12'), 'Нашёл в рюкзаке чью-то ложку. Считаю трофеем');
  // keep names one member, so the group is archived for lev and not set as archived for the
  // others.
  trip.keep(lev, { archived: true });

  // Chats between other people, so that they also have chats when somebody signs in as one of them.
  const photos = stage.talk(anna, marina);
  photos.say(marina, clock.day(1, '12:00'), 'Анна, сможешь снять фасады при дневном свете?');
  photos.say(anna, clock.today(300), 'Да, приеду к обеду. Свет там лучше до двух');
  photos.say(marina, clock.today(290), 'Тогда ставлю чайник на час дня');
  // The unread message is the last line of marina, said after anna had answered.
  photos.keep(anna, { unread: 1 });
  const montage = stage.talk(igor, timur);
  montage.say(timur, clock.day(2, '10:02'), 'Уголки в ящике у двери, зелёный');
  montage.say(igor, clock.day(2, '10:20'), 'Забрал. Ящик тоже понравился, но оставил');
}
