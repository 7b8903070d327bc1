/*
 * Sends a welcome from the official account to the other people, sets up two bots and creates two
 * groups that Лев does not belong to. Chats with messages go through the stage, which gives back a
 * scene to speak in. The empty groups are created directly in the service.
 */
import { BOT_SCRIPTS } from '../../bots/bot-scripts.ts';
import { createBot, openBotChat } from '../../bots/bot-rows.ts';
import { createChat } from '../../chats/create-chat.ts';
import type { Stage } from '../stage.ts';

const WELCOME = `Добро пожаловать в Таво.Чат!

Это учебный сервис: все люди здесь придуманы, а сообщения настоящие. Откройте этот же адрес в окне инкогнито, войдите за другого человека и поговорите сами с собой — никто не осудит.

Если что-то не получается, просто напишите сюда.`;

/** The official account, and bots that answer. */
export function playServiceChats(stage: Stage): void {
  const { service, clock, people } = stage;
  const { tavochat, olshansky: lev, anna, marina } = people;

  for (const user of Object.values(people)) {
    // Without this, the account would open a talk with itself.
    if (user === tavochat) continue;
    stage.talk(tavochat, user).say(tavochat, clock.day(10, '12:00'), WELCOME);
  }

  // The script name and the key in BOT_SCRIPTS must agree, or the bot would list the commands of
  // another script.
  const trains = createBot(service, {
    ownerId: tavochat.id,
    name: 'Электрички',
    username: 'elektrichki',
    description: 'Расписание до Сосновой и обратно',
    script: 'trains',
    commands: BOT_SCRIPTS.trains.commands,
  });
  // The bot must exist first, because the chat needs its id. Its answers below are written out
  // here and do not come from the script.
  const station = stage.open(openBotChat(service, lev.id, trains.id));
  station.say(lev, clock.day(7, '08:00'), '/start');
  station.say(trains, clock.day(7, '08:01'), 'Здравствуйте! Подскажу ближайшие электрички. Куда едем?');
  station.say(lev, clock.today(182), 'Вечером до Сосновой');
  station.say(trains, clock.today(181), '18:42 до Сосновой, без изменений');

  createBot(service, {
    ownerId: lev.id,
    name: 'Мелочи',
    username: 'melochi',
    description: 'Бросает монетку, выбирает между двумя, следит за чайником',
    script: 'trifles',
    commands: BOT_SCRIPTS.trifles.commands,
  });

  // Chats for testing the search and links. One is public, the other needs an invitation.
  const open = { title: 'Клуб столяров', login: 'stolyary', description: 'Дерево, клей и терпение' };
  // Лев stays outside both groups, so finding and joining them can be tried from his account.
  createChat(service, {
    ...open,
    type: 'group',
    visibility: 'public',
    members: [{ userId: marina.id, role: 'owner' }],
  });
  const closed = { title: 'Сюрприз для Льва', login: 'surpriz_lvu' };
  createChat(service, {
    ...closed,
    type: 'group',
    visibility: 'private',
    members: [{ userId: anna.id, role: 'owner' }],
  });
}
