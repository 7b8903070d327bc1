/*
 * Creates public channels from a table and plays their posts. Each entry names its author by a key
 * of the stage's people and says how many users to take from the given list as readers. The loop
 * opens a scene for each entry and says its posts, with views and reactions worked out from the
 * number of readers and the length of the text. Nothing is random, so the same input gives the
 * same figures.
 */
import type { UserRow } from '../../state/records.ts';
import { type Attach, photo, seaVideo } from '../attachments.ts';
import type { Stage } from '../stage.ts';

/** Minutes ago today, or a time of day some days ago. */
type When = number | readonly [daysAgo: number, time: string];

/**
 * The loop takes out by, readers and posts, and passes the remaining fields to stage.open as they
 * are. A field added here therefore reaches stage.open too, unless the loop also takes it out.
 */
interface Sketch {
  title: string;
  login: string;
  description: string;
  by: 'gleb' | 'marina' | 'nina';
  readers: number;
  posts: [when: When, text: string, attach?: Attach[]][];
}

/**
 * Posts stand from oldest to newest, because they are said in this order without sorting.
 */
const CHANNELS: Sketch[] = [
  {
    title: 'Птицы рядом',
    login: 'pticy_ryadom',
    description: 'Кто поёт за окном и почему в пять утра',
    by: 'gleb',
    readers: 64,
    posts: [
      [[12, '07:40'], 'Скворцы вернулись и сразу начали ремонт. Скворечник на причале занят, второй ждёт жильцов.'],
      [
        [6, '21:15'],
        'Как отличить стрижа от ласточки?\n\nСтриж никогда не сидит на проводах: его лапки умеют только цепляться. Крылья у него длинные, узкие, полумесяцем, а летает он стаей и кричит на весь двор.\n\nЛасточка мельче, у неё светлая грудка и хвост вилочкой. Она спокойно садится на провода, собирает глину у луж и лепит гнёзда под крышей.\n\nЕсли сомневаетесь, послушайте: стриж визжит, ласточка щебечет. А если молчит и смотрит на вас с укором, это голубь, и он ждёт хлеба.',
      ],
      [[2, '19:50'], '', [photo('forest', 'Опушка'), photo('lake', 'Озеро'), photo('sea', 'Залив')]],
      [
        152,
        'На разливах за старым мостом снова стоит серая цапля. Ближе сорока шагов не подпускает, так что берите бинокль.',
        [photo('heron', 'Цапля')],
      ],
    ],
  },
  {
    title: 'Дом и дерево',
    login: 'dom_i_derevo',
    description: 'Ткани, цвет и честная древесина',
    by: 'marina',
    readers: 38,
    posts: [
      [
        [10, '12:00'],
        'Масло или лак? Масло чинится тряпкой за вечер, лак — шлифовкой за выходные. Выбирайте свои выходные.',
      ],
      [
        [4, '15:30'],
        'Стул, которому семьдесят лет. Сняли пять слоёв краски, под ними нашлись ясень и чья-то подпись карандашом.',
        [photo('chair', 'Стул')],
      ],
      [
        [1, '10:05'],
        'Пять пород для столешницы, если дома дети, кот и гранатовый сок:\n\n1. Дуб. Тяжёлый, спокойный, терпит почти всё.\n2. Ясень. Светлее дуба и немного упрямее.\n3. Бук. Любит ровный климат, на кухне обижается.\n4. Лиственница. Пахнет лесом, не боится воды.\n5. Ольха. Мягкая и тёплая, зато каждую вмятину помнит с датой.\n\nСок всё равно вытирайте сразу.',
        [photo('wood', 'Срезы')],
      ],
    ],
  },
  {
    title: 'Пироги на Озёрной',
    login: 'pirogi_na_ozernoy',
    description: 'Рецепты без весов и паники',
    by: 'nina',
    readers: 21,
    posts: [
      [[8, '09:10'], 'Тесто не поднялось? Открыли форточку, признавайтесь.'],
      [[3, '18:20'], 'Пока пирог остывает, у нас десять минут моря.', [seaVideo]],
      [300, 'Капуста, яйцо, укроп. Остальное зависит от погоды и от того, кто придёт в гости.'],
    ],
  },
];

/** Channels that Лев has not joined. The feed shows them to him. */
export function playOpenChannels(stage: Stage, readers: UserRow[]): void {
  const { clock, people } = stage;
  // readers is renamed to count, since the parameter readers is already the list of users.
  for (const { by, posts, readers: count, ...channel } of CHANNELS) {
    const owner = people[by];
    // The count is an upper limit: a shorter list simply gives a smaller audience. The owner is
    // added separately below, so they should not be in this list, or they would be a member twice.
    const audience = readers.slice(0, count);
    const members = [owner, ...audience];
    // Must lie before the oldest post, which is twelve days old.
    const createdAt = clock.day(40, '12:00');
    const scene = stage.open({ ...channel, type: 'channel', visibility: 'public', createdAt, members });
    for (const [when, text, attach = []] of posts) {
      // A number means minutes ago, a pair is spread into clock.day. With 21 readers, 80% rounds
      // up to 17, and the length modulo 7 takes off 0 to 6, leaving 11 to 17 viewers. Hearts start
      // at the third reader and number 0 to 10. The post without text, in the channel with 64
      // readers, gets 52 views and no hearts.
      scene.say(owner, typeof when === 'number' ? clock.today(when) : clock.day(...when), text, {
        asChannel: true,
        attach,
        viewedBy: audience.slice(0, Math.ceil(count * 0.8) - (text.length % 7)),
        reactions: { '❤️': audience.slice(2, 2 + (text.length % 11)) },
      });
    }
  }
}
