/*
 * Builds a public town channel where one author posts and the others read, react and comment. The
 * readers get joining dates spread over two weeks, then the posts are written from oldest to
 * newest through one helper that derives their views and reactions. The last post is handed to
 * playComments, which hangs a short talk under it. The caller gets the scene back once Лев's own
 * settings are stored.
 */
import type { UserRow } from '../../state/records.ts';
import { photo } from '../attachments.ts';
import type { Scene, Stage } from '../stage.ts';

/** The news of the town: [days ago, time, text, picture]. The newest posts are below. */
const OLDER_POSTS: [daysAgo: number, time: string, text: string, picture?: string][] = [
  [9, '09:00', 'Доброе утро, город! Вода в реке +14°, смельчаки уже купаются.', 'sea'],
  [8, '12:30', 'На Озёрной меняют фонари. Вечером будет светлее, а звёзд чуть меньше.'],
  [7, '10:10', 'Библиотека ищет хозяев для тридцати кактусов. Прежние хозяева переезжают, кактусы — нет.'],
  [6, '18:00', 'Сегодня закат в 21:47. Лучшие места — на старых мостках.', 'lake'],
  [5, '08:45', 'Павильоны открывают в 9:00, разгрузка с северных ворот.'],
  [5, '16:20', 'Хор пожарной части выступит в сквере. Вход свободный, выход под аплодисменты.'],
  [4, '09:30', 'Автобус № 3 до конца недели идёт через Садовую.'],
  [4, '19:15', 'Потерян зонт в жёлтую утку. Найден владелец, ищем зонт.'],
  [3, '11:00', 'Паром снова ходит! По будням в 7:20, 9:00, 13:40 и 18:10, в выходные каждый час.', 'ferry'],
  [3, '17:40', 'На рынке первая клубника. Очередь, говорят, тоже вкусная.'],
  [2, '09:20', 'В музее лодок — ночь открытых трюмов. Начало в 20:00, фонарики приносите свои.'],
  [2, '14:05', 'Рыжий кот с набережной получил имя. Голосованием победил Паром.', 'cat'],
  [1, '08:30', 'Завтра с 10 до 12 без горячей воды дома 2–20 по Озёрной.'],
  [1, '20:10', 'Фотографии с праздника двора уже в библиотеке, на первом этаже.'],
];

/** The number of new readers today, yesterday and on each day before. */
const JOINED = [5, 9, 14, 7, 4, 3, 6, 11, 5, 2, 3, 4, 8, 9];

/** A public channel with comments. Лев reads it without writing. */
export function playRiverCity(stage: Stage, readers: UserRow[]): Scene {
  const { clock, people } = stage;
  const { vera, olshansky: lev, anna, dasha, pavel, nina, gleb, olga } = people;
  // Vera is left out because she writes the posts and is added to the members separately. Here she
  // would be listed twice.
  const friends = [lev, anna, dasha, pavel, nina, gleb, olga, people.marina, people.elena];
  const channel = stage.open({
    type: 'channel',
    title: 'Город у реки',
    description: 'Новости, паром, закаты и коты. Прислать новость: @vera',
    login: 'gorod_u_reki',
    visibility: 'public',
    commentsEnabled: true,
    verified: true,
    createdAt: clock.day(45, '10:00'),
    members: [vera, ...friends, ...readers],
  });
  // Turns the counts into one number of days per reader: five times 0, nine times 1, fourteen
  // times 2 and so on, 90 entries in total.
  const joinedDaysAgo = JOINED.flatMap((count, daysAgo) => Array.from({ length: count }, () => daysAgo));
  for (const [index, reader] of readers.entries()) {
    // The reader with index 5 gets 1, so yesterday. Readers beyond the 90 entries count as joined
    // 14 days ago.
    const daysAgo = joinedDaysAgo[index] ?? JOINED.length;
    // Noon today may still lie ahead, so those who joined today get a time relative to the start.
    channel.keep(reader, { joinedAt: daysAgo ? clock.day(daysAgo, '12:00') : clock.today(300) });
  }
  // Longer texts get fewer views: with 200 readers, a text of 60 characters is seen by the first
  // 140 people, friends before readers. The minimum of 20 also keeps the end of the slice from
  // going negative, which would count from the back.
  const post = (at: string, body: string, picture?: string) =>
    channel.say(vera, at, body, {
      asChannel: true,
      attach: picture ? [photo(picture, 'Город у реки')] : [],
      viewedBy: [...friends, ...readers].slice(0, Math.max(20, readers.length - body.length)),
      reactions: picture ? { '❤️': readers.slice(0, 12), '🔥': [anna, dasha, pavel] } : { '👍': readers.slice(3, 8) },
    });

  for (const [daysAgo, time, text, picture] of OLDER_POSTS) post(clock.day(daysAgo, time), text, picture);
  post(clock.today(420), 'Туман рассеется к десяти. Пока можно не узнавать знакомых.', 'forest');
  post(clock.today(250), 'Дорожники просят не кормить каток.');
  // Kept for the comments, whose times must stay below these 81 minutes to come after the post.
  const news = post(
    clock.today(81),
    'Набережную откроют в субботу, утром ярмарка.\nВечером концерт на пристани, начало в 19:00.',
    'ferry',
  );
  playComments(channel, news, stage);
  // The 14 is a fixed number, not a count of the 17 posts above.
  return channel.keep(lev, { unread: 14, muted: true });
}

function playComments(channel: Scene, news: ReturnType<Scene['say']>, { clock, people }: Stage): void {
  const { dasha, pavel, nina, gleb, vera } = people;
  const question = channel.say(dasha, clock.today(74), 'А пирожки будут? Спрашиваю для подруги', { under: news });
  channel.say(nina, clock.today(70), 'Будут. С капустой — мои', {
    under: news,
    reply: question,
    reactions: { '❤️': [dasha, pavel] },
  });
  channel.say(gleb, clock.today(58), 'Катаю детей на лодке с 12:00. Взрослых — по настроению лодки', { under: news });
  channel.say(pavel, clock.today(40), 'Наконец-то! Два года ходил в обход', { under: news });
  channel.say(vera, clock.today(33), 'Павел, теперь придётся искать новый повод гулять', { under: news });
}
