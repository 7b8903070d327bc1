/*
 * Plays a group chat of twelve people over six days, with a wide mix of message kinds: topics,
 * marks, a poll, a forwarded post, a voice message and several attachments. The topics and marks
 * are created first, because messages refer to them by id. Messages then follow in order of time,
 * and the few that are needed later are kept in variables for replies and pins. The unread count
 * at the end depends on the last messages, so the two must be changed together.
 */
import { marks } from '../../groups/marks.ts';
import { topics } from '../../groups/topic-rows.ts';
import { contact, photo, place, signDrawing, sticker, voice } from '../attachments.ts';
import type { Scene, Stage } from '../stage.ts';

/** The first group in the list: a workshop prepares its stand for an exhibition. */
export function playWorkshop(stage: Stage): Scene {
  const { service, clock, people } = stage;
  const { olshansky: lev, anna, igor, marina, pavel, timur, dasha, gleb } = people;
  const group = stage.open({
    type: 'group',
    title: 'Мастерская «Ольха»',
    description: 'Мебель, вывески и выставка. Чертежи кладём в тему «Стенд», чеки — в «Закупки».',
    members: [
      lev,
      marina,
      anna,
      igor,
      timur,
      pavel,
      dasha,
      gleb,
      people.olga,
      people.vera,
      people.elena,
      people.sergey,
    ],
  });
  // Topics and marks are stored for the whole service, so their rows carry the chat they belong
  // to.
  const chatId = group.chat.id;
  // Writes the row straight into the service's map and returns the id, which messages then use as
  // their topicId. The id is both the key and a field of the row, and the two must be the same.
  const addTopic = (title: string, color: string) => {
    const id = service.state.nextId('topic');
    topics(service).set(id, { id, chatId, title, color, hiddenFor: [], createdAt: clock.day(12, '10:00') });
    return id;
  };
  const buying = addTopic('Закупки', '#FF7700');
  const stand = addTopic('Стенд', '#0075FF');
  // Works like addTopic, but with a counter and a map of its own. The returned id becomes a key in
  // the marks of a message.
  const addMark = (title: string, color: string) => {
    const id = service.state.nextId('mark');
    marks(service).set(id, { id, chatId, title, color, createdAt: clock.day(12, '10:05') });
    return id;
  };
  const doing = addMark('В работе', '#0075FF');
  const done = addMark('Готово', '#00A500');

  // Павел is already in the member list above. This line just tells the story of his arrival and
  // adds nobody.
  group.say(marina, clock.day(6, '09:20'), 'Марина добавила в группу Павла', { system: true });
  group.say(pavel, clock.day(6, '09:24'), 'Всем добрый день! Чем помочь?', {
    reactions: { '👋': [lev, marina, anna] },
  });
  group.say(lev, clock.day(6, '09:31'), 'Павел, ты как раз вовремя: нужны руки и прицеп 🙂');
  group.say(igor, clock.day(5, '09:04'), 'Павильоны открывают в 9:00, разгрузка с северных ворот.', {
    forwardedFrom: people.vera,
    topicId: stand,
  });
  // Kept for the pins at the end.
  const plan = group.say(igor, clock.day(5, '09:05'), 'Схема здесь: https://olha.example/stend', { topicId: stand });
  // Double quotes on the outside, because the code in the message contains single ones. The line
  // breaks around the three backticks set the code apart as a block.
  group.say(lev, clock.day(5, '09:12'), "Ширину вывески считаю так:\n```js\nconst w = scale('6,0 м', 0.4);\n```", {
    topicId: stand,
    edited: true,
  });
  group.say(lev, clock.day(5, '09:14'), 'Чертёж, чтобы не спорить на месте', { attach: [signDrawing], topicId: stand });
  group.say(marina, clock.day(5, '09:31'), '**Важно:** краску берём через @pavel, а код от склада ||4 418 007||', {
    topicId: buying,
    important: true,
  });
  group.say(pavel, clock.day(5, '09:40'), 'Записал. Две банки белой и одну графитовой, верно?', { topicId: buying });
  group.say(marina, clock.day(5, '09:42'), 'Да, и кисти: наши уже просят пенсии', {
    topicId: buying,
    reactions: { '😂': [lev, igor, pavel, timur] },
  });
  group.say(lev, clock.day(4, '18:30'), 'Вид из новой мастерской', {
    attach: [photo('city', 'Вечер'), photo('forest', 'Утро'), photo('workbench', 'Верстак'), photo('chair', 'Кресло')],
    reactions: { '🔥': [marina, anna, igor, dasha], '😍': [people.elena] },
  });
  // The body is empty because the attachment is the whole message.
  group.say(anna, clock.day(4, '18:41'), '', {
    attach: [place('Мостки у старой ивы', 'Озёрная улица, 4', 61.0319, 30.1342)],
  });
  group.say(anna, clock.day(4, '18:42'), 'Вот отсюда сниму вас всех после монтажа');
  group.say(lev, clock.day(4, '18:44'), '', { attach: [sticker('tavo', 'tea')] });
  // Each option is a pair of its text and the people who chose it. The votes are 5, 2 and 1, and
  // nobody appears twice, so eight of the twelve members have voted.
  const vote = group.say(marina, clock.day(3, '20:15'), '', {
    poll: {
      question: 'Когда собираем стенд?',
      options: [
        ['В пятницу вечером', [lev, marina, igor, timur, pavel]],
        ['В субботу с утра', [anna, dasha]],
        ['В субботу днём', [gleb]],
      ],
    },
  });
  group.say(gleb, clock.day(3, '20:21'), 'Если что, кресло можно забрать у Павла', { attach: [contact(pavel)] });
  // The brackets use the value of done, the id from addMark, as the key. One mark can carry
  // several people: here Тимур and Лев share it under a single time, ten minutes after the
  // message.
  group.say(timur, clock.day(2, '11:10'), 'Петли и уголки готовы, две недели как новые', {
    topicId: buying,
    marks: { [done]: { userIds: [timur.id, lev.id], createdAt: clock.day(2, '11:20') } },
  });
  group.say(igor, clock.day(2, '11:18'), 'Заберу по дороге. Машину просят вернуть до шести');
  group.say(dasha, clock.day(1, '16:02'), 'Буквы для вывески докрашу сегодня', {
    topicId: stand,
    marks: { [doing]: { userIds: [dasha.id], createdAt: clock.day(1, '16:03') } },
  });
  group.say(lev, clock.day(1, '16:15'), 'Даша, спасибо! Сохни, буква, сохни');
  // The date is worked out from the start, five days ahead, so the opening still lies in the
  // future whenever the demo is started.
  const opening = group.say(
    marina,
    clock.day(1, '19:48'),
    `Открытие выставки ${clock.dateIn(5)}, сбор у второго павильона в 10:00`,
    {
      reactions: { '👍': [lev, anna, igor, pavel, timur, dasha] },
    },
  );

  // Kept because Лев's answer below quotes it.
  const samples = group.say(marina, clock.today(231), 'Образцы для фасадов. Какой тон берём?', {
    attach: [photo('wood', 'Образцы'), photo('chair', 'Кресло в интерьере')],
    reactions: { '👍': [lev, igor, anna, timur], '🔥': [dasha, pavel] },
  });
  group.say(lev, clock.today(219), 'Серый ясень. С тёмными ручками будет в самый раз', { reply: samples });
  group.say(anna, clock.today(11), '', {
    attach: [
      voice(
        'pavilion',
        14.4,
        'Всем привет! С павильоном договорилась, нас пустят в три часа через служебный вход. Возьмите перчатки и скотч. Внутри прохладно, так что одевайтесь теплее. И ещё нужен второй шуруповёрт: мой один не справится.',
      ),
    ],
  });
  group.say(anna, clock.today(5), 'Завтра в 15:00 у входа, возьмите перчатки');
  group.say(igor, clock.today(3), 'Буду к трём, захвачу шуруповёрт');

  // Pins the messages themselves, from the oldest to the newest.
  group.pinned.push(plan, vote, opening);
  // Three unread messages are the last three above, two from Анна and one from Игорь. The message
  // before them is Лев's own. Adding another one at the end means raising this number.
  return group.keep(lev, { unread: 3, pinnedAt: clock.day(10, '12:00') });
}
