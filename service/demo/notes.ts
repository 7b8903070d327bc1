/*
 * Writes sample notes for two people, with reminders where a sketch asks for one. Each sketch is
 * completed with defaults, stored as a row and then, if needed, given its reminder, which requires
 * the stored note. Times come from the clock, so the notes look recent at any start. One body is
 * encrypted with a key made from its owner's id before it is stored.
 */
import { createCipheriv, pbkdf2Sync, randomBytes } from 'node:crypto';
import { setNoteReminder, storeNote } from '../notes/note-rows.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import type { Clock } from './clock.ts';
import type { People } from './people.ts';

/**
 * What differs between notes. The owner and the clientId are added by write.
 */
interface Sketch {
  title: string;
  /**
   * Can be HTML, plain text or the result of seal, and is stored as it is.
   */
  body: string;
  /**
   * Used for both creation and last change, so no note looks edited.
   */
  at: string;
  color?: string;
  pinned?: boolean;
  remindAt?: string;
  /** The text of the reminder instead of the title. */
  label?: string;
}

/** The notes of Лев and Анна. */
export function writeNotes(service: Service, { olshansky, anna }: People, clock: Clock): void {
  // The same day as the first note's reminder, which is set with day(-4). Change the two together.
  const fair = clock.dateIn(4);
  // The clientId comes from the position in the list and starts again at demo-0 for each owner, so
  // it is unique just within one person's notes. Inserting a sketch in the middle shifts the ids
  // of those after it.
  const write = (owner: UserRow, sketches: Sketch[]) => {
    for (const [index, { title, body, at, color = 'default', pinned = false, remindAt, label }] of sketches.entries()) {
      const fields = { title, body, color, pinned, createdAt: at, updatedAt: at };
      const note = storeNote(service, { ...fields, ownerId: owner.id, clientId: `demo-${index}` });
      // The note "На дачу" has a label, so its reminder reads "Купить морилку". The first note has
      // none and uses its title.
      if (remindAt) setNoteReminder(service, note, label ?? title, remindAt);
    }
  };

  write(olshansky, [
    {
      title: `Выставка ${fair}`,
      body:
        '<p>Сбор у второго павильона в <strong>10:00</strong>. Машину разгружаем с заднего двора, пропуск у Марины.</p>' +
        '<p>Взять с собой:</p><ul><li><p>образцы фасадов: ясень, дуб, орех</p></li><li><p>визитки и скатерть</p></li>' +
        '<li><p><s>рулетку</s></p></li><li><p>удлинитель на пять метров</p></li></ul>' +
        '<blockquote><p>Стенд семь на три, розетка одна, в правом углу.</p></blockquote>' +
        '<p>Обратно грузимся в 18:30, Игорь приедет на своей.</p>',
      color: 'blue',
      pinned: true,
      at: clock.today(20),
      remindAt: clock.day(-4, '09:00'),
    },
    {
      title: 'Размеры ниши',
      body: '<p>Ширина 1840, высота 620, глубина 410. Слева труба, отступить 60 мм</p>',
      color: 'yellow',
      pinned: true,
      at: clock.today(32),
    },
    {
      title: 'На дачу',
      body: '<p>Саморезы 4×40, морилка «ясень», верёвка, плёнка для теплицы, семена укропа, лопата</p>',
      color: 'green',
      at: clock.today(300),
      remindAt: clock.day(-1, '09:00'),
      label: 'Купить морилку',
    },
    {
      title: 'От Игорь Ладогин',
      body: 'Петли возьмём с доводчиком, а ручки чёрные, 128 мм',
      at: clock.day(1, '17:20'),
    },
    {
      title: 'Подарок Даше',
      body: '<p>Акварель или конструктор. Спросить у Оли размер футболки</p>',
      color: 'red',
      at: clock.day(1, '12:05'),
    },
    {
      title: 'Что почитать',
      body: '<p>«Дерево и время», две статьи про сушку, каталог фурнитуры за весну</p>',
      color: 'purple',
      at: clock.day(2, '21:40'),
    },
    { title: '', body: 'Код от домофона поменяли, новый у Нины Фёдоровны из 41-й', at: clock.day(4, '08:15') },
    {
      title: 'Кухня Громовых',
      body: seal(olshansky.id, '<p>Фасады 14 шт., столешница 3,2 м, цоколь. Аванс получен, срок до конца месяца</p>'),
      color: 'yellow',
      at: clock.day(13, '10:30'),
    },
  ]);
  write(anna, [
    {
      title: 'Цапля',
      body: '<p>На рассвете у старого моста, длинный объектив и чай</p>',
      color: 'green',
      at: clock.today(90),
      remindAt: clock.day(-1, '05:30'),
    },
  ]);
}

/**
 * Read once when the module loads. The key depends on it, so a note sealed with one salt cannot be
 * opened with another.
 */
const SALT = process.env.VITE_NOTES_KEY_SALT ?? 'tavo-chat-notes-salt-001';

/** A note from an old version that encrypted notes. */
function seal(userId: number, text: string): string {
  // The same user and salt give the same key, 32 bytes long as AES-256 requires. The id is turned
  // into text first, so whoever opens the note must do the same.
  const key = pbkdf2Sync(String(userId), SALT, 100_000, 32, 'sha256');
  // Fresh for each call, so sealing the same text twice gives different results.
  const vector = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', key, vector);
  // The order is the format: 12 bytes of vector, the encrypted text, then a tag of 16 bytes. The
  // tag exists only after final has run, and the array is evaluated from left to right. A text of
  // 50 bytes becomes 78 bytes, or 104 characters of base64 after the prefix.
  const sealed = Buffer.concat([vector, cipher.update(text, 'utf8'), cipher.final(), cipher.getAuthTag()]);
  return `enc:${sealed.toString('base64')}`;
}
