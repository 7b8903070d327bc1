/*
 * Builds the demo's user rows from short sketches and registers them in a service. createPeople
 * goes through the sketches one by one: addPerson completes a sketch with defaults and an id, then
 * the picture is stored under that id. Friend requests and the link between a couple come last,
 * because they need the ids of people who may be created later in the loop. The result is keyed by
 * login, so other demo code can refer to people without knowing their ids.
 */
import { askFriend } from '../people/friendships.ts';
import { mediaUrl, storeMedia } from '../media/media-store.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { filePath } from './attachments.ts';

/**
 * Only the name is required. There is no id, because addPerson takes it from the service's state.
 */
interface Sketch extends Partial<Omit<UserRow, 'id' | 'settings' | 'privacy'>> {
  username: string;
  settings?: UserRow['settings'];
  privacy?: UserRow['privacy'];
}

/** The people by login. The first is the service's own account, the second is the main account for trying the demo. */
const SKETCHES = {
  tavochat: {
    username: 'Таво.Чат',
    about: 'Новости и поддержка. Пишите, если что-то не получается.',
    statuses: ['official', 'verified'],
    settings: { demo: false },
  },
  olshansky: {
    username: 'Лев Ольшанский',
    about: 'Делаю мебель и вывески. Мастерская «Ольха»',
    aboutLong: 'Столяр. Люблю ясень, старые лодки и когда чертёж сходится с первого раза.',
    phone: '+79000000000',
    email: 'lev@olha.example',
    gender: 'male',
    birthDate: '1990-04-21',
    personalization: { type: 'color', value: '#9dbb6a' },
    settings: { extendedSettings: { emojiStatus: '☕' } },
    privacy: { emergencyAlertsVisibility: 'contacts' },
  },
  anna: {
    username: 'Анна Вересова',
    about: 'Снимаю озёра и старые пристани',
    phone: '+79000000001',
    email: 'anna@veresova.example',
    gender: 'female',
    birthDate: '1994-08-03',
    social: { telegram: 'veresova.example/tg', email: 'anna@veresova.example', website: 'veresova.example' },
    privacy: { emergencyAlertsVisibility: 'contacts' },
  },
  igor: {
    username: 'Игорь Ладогин',
    about: 'Монтаж, доставка, шуруповёрт всегда с собой',
    phone: '+79000000002',
    gender: 'male',
    birthDate: '1988-11-30',
    onboardingSource: 'search',
  },
  marina: {
    username: 'Марина Снежина',
    about: 'Цвет, ткани, фасады',
    phone: '+79000000003',
    gender: 'female',
    birthDate: '1992-01-16',
    relationshipStatus: 'Не выбрано',
  },
  pavel: {
    username: 'Павел Громов',
    about: 'Читаю, хожу под парусом',
    phone: '+79000000004',
    gender: 'male',
  },
  olga: { username: 'Ольга Лунина', about: 'Дом 14, подъезд 2', phone: '+79000000005', gender: 'female' },
  timur: {
    username: 'Тимур Рахманов',
    about: 'Кузница по будням, барабаны по выходным',
    statuses: ['tester'],
    phone: '+79000000006',
    gender: 'male',
    privacy: { phoneVisibility: 'contacts', lastSeenVisibility: 'nobody' },
  },
  dasha: {
    username: 'Даша Мирная',
    about: 'Учу рисовать тех, кто «не умеет»',
    phone: '+79000000007',
    gender: 'female',
    birthDate: '1996-06-12',
  },
  vera: { username: 'Вера Климова', about: 'Веду «Город у реки»', phone: '+79000000008', gender: 'female' },
  gleb: { username: 'Глеб Осокин', about: 'Капитан маленькой лодки', phone: '+79000000009', gender: 'male' },
  nina: {
    username: 'Нина Фёдоровна',
    about: 'Старшая по дому',
    phone: '+79000000010',
    gender: 'female',
    onboardingSource: undefined, // The only user whom the app still has to ask.
  },
  elena: { username: 'Елена Ольшанская', about: 'Сад, пироги, кроссворды', phone: '+79000000011', gender: 'female' },
  sergey: { username: 'Сергей Ольшанский', about: 'Рыбалка — это не хобби', phone: '+79000000012', gender: 'male' },
} satisfies Record<string, Sketch>;

/**
 * The keys come from SKETCHES itself, so a login that is not there fails the type check wherever
 * people are used.
 */
export type People = Record<keyof typeof SKETCHES, UserRow>;

export async function createPeople(service: Service): Promise<People> {
  const people: Partial<People> = {};
  // The order of the keys in SKETCHES is the order in which ids are taken, and seedDemo later
  // derives the last-seen times from the same order.
  for (const [login, sketch] of Object.entries(SKETCHES) as [keyof People, Sketch][]) {
    // The sketch is spread second, so it can replace the default: igor keeps 'search', and nina's
    // explicit undefined also wins over 'friends'. If the key were missing from her sketch, she
    // would get 'friends'.
    const user = addPerson(service, login, { onboardingSource: 'friends', ...sketch });
    const picture = { ownerId: user.id, name: `${login}.webp`, kind: 'photo' };
    // A new sketch also needs a picture in the people folder that is named after its login, such
    // as anna.webp.
    user.avatar = mediaUrl(await storeMedia(service, { copy: filePath(`people/${login}.webp`) }, picture));
    people[login] = user;
  }
  // The cast holds because the loop has filled every key of SKETCHES.
  const all = people as People;
  makeFriends(service, all);
  all.elena.relationshipStatus = 'Женат / замужем';
  // The id is known only now, so this can't be part of elena's sketch. Sergey's row gets no link
  // back here.
  all.elena.relationshipPartnerUserId = all.sergey.id;
  return all;
}

/**
 * Later keys win: first the defaults, then the sketch, then id and login, which a sketch therefore
 * can't change. A nested value replaces its default as a whole: timur's statuses become ['tester']
 * in place of the empty list. Unless the sketch has its own createdAt, the account is 400 days
 * old.
 */
export function addPerson(service: Service, login: string, sketch: Sketch): UserRow {
  const user: UserRow = {
    city: 'Приозерск',
    country: 'Россия',
    statuses: [],
    settings: {},
    privacy: {},
    createdAt: new Date(Date.now() - 400 * 24 * 3600_000).toISOString(),
    // Tests start several services in one process, and each changes only its own people.
    ...structuredClone(sketch),
    id: service.state.nextId('user'),
    login,
  };
  service.users.set(user.id, user);
  return user;
}

/**
 * Requests in both directions make two people friends, while a single one stays an open request.
 * The loop gives olshansky four friends.
 */
function makeFriends(service: Service, { olshansky: lev, anna, igor, marina, dasha, gleb, pavel }: People): void {
  for (const friend of [anna, igor, marina, dasha]) {
    askFriend(service, friend.id, lev.id);
    askFriend(service, lev.id, friend.id);
  }
  // Nobody answers this one, so olshansky has an incoming request to show.
  askFriend(service, gleb.id, lev.id);
  askFriend(service, anna.id, marina.id);
  askFriend(service, marina.id, anna.id);
  // The opposite case: olshansky has asked, and pavel has not answered.
  askFriend(service, lev.id, pavel.id);
}
