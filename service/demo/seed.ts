/*
 * Puts the complete demo into a service. People and crowd come first, then the play functions
 * prepare the chats on one shared Stage, and stage.play sends all their messages in order of time.
 * What belongs to single users or chats follows: pictures, a chat folder, a business profile, a
 * link preview, stories, notes, sessions and last-seen times. Everything dated goes through the
 * stage's clock, so the parts agree on what today is.
 */
import { businesses } from '../business/business-rows.ts';
import { rememberDelivered } from '../messages/delivery-marks.ts';
import { linkPreviews } from '../messages/link-previews.ts';
import { mediaUrl, storeMedia } from '../media/media-store.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { filePath } from './attachments.ts';
import { playArchive } from './chats/archive.ts';
import { playCloseFriends } from './chats/close-friends.ts';
import { playFamily } from './chats/family.ts';
import { playNeighbours } from './chats/neighbours.ts';
import { playOpenChannels } from './chats/open-channels.ts';
import { playOthers } from './chats/others.ts';
import { playRiverCity } from './chats/river-city.ts';
import { playSaved } from './chats/saved.ts';
import { playServiceChats } from './chats/service-chats.ts';
import { playWorkshop } from './chats/workshop.ts';
import type { Clock } from './clock.ts';
import { createCrowd } from './crowd.ts';
import { writeNotes } from './notes.ts';
import { createPeople } from './people.ts';
import { Stage } from './stage.ts';
import { tellStories } from './stories.ts';

/**
 * The size of the whole crowd, which the city channel and the open channels receive in full.
 */
const TOWNSPEOPLE = 90;
/**
 * The neighbours' chat takes this many from the start of the same crowd, so it must not exceed
 * TOWNSPEOPLE: slice would just return fewer people.
 */
const RESIDENTS = 34;

/** Fills an empty service with users and their chats. Sign in as Лев Ольшанский to see them. */
export async function seedDemo(service: Service): Promise<void> {
  // The stage needs the finished people, because scenes refer to their rows and ids.
  const people = await createPeople(service);
  const crowd = createCrowd(service, TOWNSPEOPLE);
  const stage = new Stage(service, people);
  const { olshansky: lev, dasha, vera } = people;

  const workshop = playWorkshop(stage);
  const family = playFamily(stage);
  playSaved(stage);
  playCloseFriends(stage);
  playOthers(stage);
  playArchive(stage);
  const channel = playRiverCity(stage, crowd);
  playNeighbours(stage, crowd.slice(0, RESIDENTS));
  playServiceChats(stage);
  playOpenChannels(stage, crowd);
  // Until this has finished, the lines have no message rows. Scenes must be opened and filled
  // before it, since play goes through them just once.
  await stage.play();

  // Stores a copy of a demo photo in the name of the given owner and returns its address. The file
  // is given without folder or extension: 'wood' means photos/wood.webp.
  const picture = async (ownerId: number, file: string) =>
    mediaUrl(await storeMedia(service, { copy: filePath(`photos/${file}.webp`) }, { ownerId, name: `${file}.webp` }));
  workshop.chat.avatar = await picture(lev.id, 'wood');
  channel.chat.avatar = await picture(vera.id, 'sea');
  lev.settings.chatFolders = [{ id: 'work', name: 'Работа', chatIds: [workshop.chat.id, family.chat.id] }];
  people.anna.personalization = { type: 'img', value: await picture(people.anna.id, 'lake') };
  businesses(service).set(lev.id, {
    profile: {
      description: 'Столы и кухни из массива под ваш размер',
      category: 'Мебельная мастерская',
      address: 'ул. Озёрная, 4, Приозерск',
      phone: '+7 900 000-00-00',
      email: 'zakaz@olha.example',
      website: 'olha.example',
      workHours: Object.fromEntries(
        ['mon', 'tue', 'wed', 'thu', 'fri', 'sat'].map((day) => [day, { open: true, start: '10:00', end: '19:00' }]),
      ),
    },
    quickReplies: [
      { id: 1, shortcut: 'adres', text: 'Мастерская на Озёрной, 4, вход со двора. Звоните, встретим', attachments: [] },
      { id: 2, shortcut: 'chasy', text: 'Работаем с 10 до 19, в воскресенье отдыхаем', attachments: [] },
      { id: 3, shortcut: 'оплата', text: 'Предоплата 30 %, остальное после установки', attachments: [] },
    ],
  });
  // Replaces the date from the sketch so that the birthday is always two days ahead. If that day
  // is 2026-03-04, the slice is '-03-04' and the result 1996-03-04. As 1996 was a leap year, 29
  // February works too.
  dasha.birthDate = `1996${stage.clock.day(-2, '12:00').slice(4, 10)}`;

  // The link in the workshop's chat leads to a page that does not exist, so its preview is stored here.
  linkPreviews(service).set('https://olha.example/stend', {
    until: Number.MAX_SAFE_INTEGER,
    preview: {
      siteName: 'olha.example',
      title: 'Схема павильонов',
      description: 'Стенды, входы и места разгрузки',
      image: await picture(lev.id, 'plan'),
    },
  });
  await tellStories(stage);
  writeNotes(service, people, stage.clock);
  rememberDevices(service, lev, stage.clock);
  // Spreads the last visits over the day by position: 4 minutes ago for the first person, 27 for
  // the second, and 303 for the fourteenth. This runs after play, when there are messages to count
  // as delivered.
  for (const [index, { id }] of Object.values(people).entries()) {
    rememberDelivered(service, id);
    Object.assign(service.users.get(id) ?? {}, { lastSeenAt: stage.clock.today(4 + index * 23) });
  }
  service.state.changed();
}

/** Лев's other sessions. Their tokens are unknown, so nobody can use them. */
function rememberDevices(service: Service, { id }: UserRow, clock: Clock): void {
  // Both devices share this place and differ in name and address.
  const place = { city: 'Приозерск', country: 'Россия' };
  const phone = { transport: 'Телефон Льва', ip: '203.0.113.14', ...place };
  const tablet = { transport: 'Планшет в мастерской', ip: '203.0.113.70', ...place };
  // A session has just been started here, so its time is set back to make it look used earlier:
  // the phone 35 minutes ago, the tablet two days ago.
  service.sessions.start(id, phone).session.updatedAt = clock.today(35);
  service.sessions.start(id, tablet).session.updatedAt = clock.day(2, '18:40');
}
