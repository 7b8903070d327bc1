import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { addPerson } from './people.ts';

const WOMEN = ['Алла', 'Валентина', 'Галина', 'Евгения', 'Жанна', 'Зоя', 'Инна', 'Лариса', 'Наталья', 'Полина'];
const MEN = ['Антон', 'Борис', 'Вадим', 'Григорий', 'Денис', 'Егор', 'Кирилл', 'Михаил', 'Роман', 'Юрий'];
const FAMILIES = ['Белов', 'Воронин', 'Гусев', 'Ершов', 'Зимин', 'Лаптев', 'Орехов', 'Снегирёв', 'Тихонов'];

/** Townspeople who read the channel and live in the house, but are nobody to sign in as. */
export function createCrowd(service: Service, count: number): UserRow[] {
  return Array.from({ length: count }, (_, index) => {
    const women = index % 2 === 0;
    const name = (women ? WOMEN : MEN)[(index >> 1) % 10];
    const family = FAMILIES[(index * 7) % FAMILIES.length];
    const username = `${name} ${family}${women ? 'а' : ''}`;
    return addPerson(service, `gorod${String(index + 1).padStart(3, '0')}`, { username, settings: { demo: false } });
  });
}
