import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { addPerson } from './people.ts';

const WOMEN = ['Алла', 'Валентина', 'Галина', 'Евгения', 'Жанна', 'Зоя', 'Инна', 'Лариса', 'Наталья', 'Полина'];
const MEN = ['Антон', 'Борис', 'Вадим', 'Григорий', 'Денис', 'Егор', 'Кирилл', 'Михаил', 'Роман', 'Юрий'];
const FAMILIES = ['Белов', 'Воронин', 'Гусев', 'Ершов', 'Зимин', 'Лаптев', 'Орехов', 'Снегирёв', 'Тихонов'];

/** Most readers live in the town. A few live elsewhere. */
const ELSEWHERE = [
  { city: 'Санкт-Петербург' },
  { city: 'Выборг' },
  { city: 'Санкт-Петербург' },
  { city: 'Минск', country: 'Беларусь' },
  { city: 'Петрозаводск' },
  { city: 'Алматы', country: 'Казахстан' },
  { city: 'Санкт-Петербург' },
];

/** Creates people who read the channel and live in the house. Nobody needs to sign in as them. */
export function createCrowd(service: Service, count: number): UserRow[] {
  return Array.from({ length: count }, (_, index) => {
    const women = index % 2 === 0;
    const name = (women ? WOMEN : MEN)[(index >> 1) % 10];
    const family = FAMILIES[(index * 7) % FAMILIES.length];
    const username = `${name} ${family}${women ? 'а' : ''}`;
    const place = index % 3 === 0 ? ELSEWHERE[(index / 3) % ELSEWHERE.length] : undefined;
    const login = `gorod${String(index + 1).padStart(3, '0')}`;
    return addPerson(service, login, { username, settings: { demo: false }, onboardingSource: 'friends', ...place });
  });
}
