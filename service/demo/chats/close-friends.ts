/*
 * Plays four private conversations that share one participant, each in its own function. A
 * function opens the talk, says the lines from oldest to newest, and where needed ends with keep,
 * which sets how the chat stands for one of the two people. Times count back from the clock: day
 * takes days and a time of day, today takes minutes, so a larger number there means an earlier
 * message.
 */
import { olgaRound, photo, seaVideo, sticker, voice } from '../attachments.ts';
import type { Stage } from '../stage.ts';

/** Private chats with the people whom Лев writes to every day. */
export function playCloseFriends(stage: Stage): void {
  playAnna(stage);
  playMarina(stage);
  playIgor(stage);
  playOlga(stage);
}

/**
 * Covers three stretches: three days ago, the evening before today, and today from 377 minutes ago
 * to half a minute ago.
 */
function playAnna(stage: Stage): void {
  const { clock, people } = stage;
  const { olshansky: lev, anna } = people;
  const chat = stage.talk(lev, anna);
  chat.say(lev, clock.day(3, '21:05'), 'Как съёмка на пристани?');
  // Reactions map an emoji to the list of people who chose it, so several people can share one.
  chat.say(anna, clock.day(3, '21:12'), 'Ветрено! Штатив держала руками и зубами 😅', { reactions: { '😂': [lev] } });
  chat.say(anna, clock.day(3, '21:13'), 'Зато смотри, какая вода', { attach: [seaVideo] });
  chat.say(lev, clock.day(3, '21:20'), 'Сразу захотелось бросить станок и купить лодку');
  chat.say(anna, clock.day(3, '21:21'), 'У Глеба как раз есть лишняя. Он называет её «почти не течёт»');
  chat.say(lev, clock.day(1, '22:40'), 'Ты завтра на озеро?');
  chat.say(anna, clock.day(1, '22:43'), 'Да, если не просплю');

  chat.say(anna, clock.today(377), 'Смотри, какой туман над озером!');
  // The message is kept because a later line replies to it. Its text is empty, as the picture is
  // the whole message.
  const lake = chat.say(anna, clock.today(376), '', {
    attach: [photo('lake', 'Туман над озером')],
    reactions: { '❤️': [lev], '😍': [anna] },
  });
  chat.say(lev, clock.today(371), 'Красота! Это с нашей стоянки?');
  chat.say(anna, clock.today(369), '', {
    attach: [voice('sunrise', 4.4, 'Да, встала в пять, чтобы успеть до солнца. Лодка у мостков.')],
  });
  chat.say(lev, clock.today(366), 'Поставлю на обложку альбома, можно?', { reply: lake, edited: true });
  // Fractions work as parts of a minute: 365.5 comes half a minute after the reply at 366.
  chat.say(lev, clock.today(365.5), '🙏');
  chat.say(anna, clock.today(1.5), 'Конечно! Там ещё цапля есть');
  chat.say(anna, clock.today(0.5), '', { attach: [photo('heron', 'Цапля')] });
  // The two unread messages are the last two from anna, said after the last line of lev. A further
  // line from her at the end would need a higher count.
  chat.keep(lev, { unread: 2 });
}

function playMarina(stage: Stage): void {
  const { clock, people } = stage;
  const { olshansky: lev, marina } = people;
  const chat = stage.talk(lev, marina);
  chat.say(marina, clock.day(2, '15:30'), 'Лев, заказчица спрашивает, можно ли сделать полку на три сантиметра глубже');
  chat.say(lev, clock.day(2, '15:41'), 'Можно. Тогда и ножки чуть дальше от края, иначе будет кланяться');
  chat.say(marina, clock.day(2, '15:42'), 'Кланяющаяся полка — это почти вежливо', { reactions: { '😂': [lev] } });
  chat.say(marina, clock.today(62), 'Успеешь сегодня с чертежами?');
  chat.say(lev, clock.today(44), 'Чертежи отправлю до вечера', { reactions: { '👍': [marina] } });
}

function playIgor(stage: Stage): void {
  const { clock, people } = stage;
  const { olshansky: lev, igor } = people;
  const chat = stage.talk(lev, igor);
  chat.say(igor, clock.day(4, '08:10'), 'Доброе! Машина будет в девять, поднимаю сам или ждать тебя?');
  chat.say(lev, clock.day(4, '08:12'), 'Жди, там шкаф на сорок кило');
  // Has the same time as the line before, so only the order of the calls shows that the sticker is
  // the answer.
  chat.say(igor, clock.day(4, '08:12'), '', { attach: [sticker('tavo', 'ok')] });
  const hinges = chat.say(igor, clock.today(140), 'Стою в магазине. Петли какие брать?');
  chat.say(igor, clock.today(136), 'Тут обычные и с доводчиком, разница сто рублей', { reply: hinges });
  // A draft is text that lev has typed but not sent, so it is part of his state and not a message.
  chat.keep(lev, { draft: 'петли возьмём с доводчиком, а ручки' });
}

function playOlga(stage: Stage): void {
  const { clock, people } = stage;
  const { olshansky: lev, olga } = people;
  const chat = stage.talk(lev, olga);
  chat.say(olga, clock.day(3, '12:20'), '', { attach: [olgaRound] });
  chat.say(lev, clock.day(3, '12:31'), 'Отличное место! Вывеску поставим напротив двери');
  chat.say(olga, clock.day(3, '12:34'), 'Тогда ключи оставлю у администратора, до семи');
  chat.say(lev, clock.day(3, '12:35'), 'Договорились');
  // Here the state is that of olga, not lev: the last line is his, and she has not read it yet.
  chat.keep(olga, { unread: 1 });
}
