/*
 * Fills the places where the service itself speaks to Лев: a broadcast with a picture, entries in
 * his inbox and a delayed notice about maintenance. The notice is set up again on each call, while
 * the broadcast and the inbox are written just once. The stored broadcast serves as the sign that
 * this has been done.
 */
import { randomUUID } from 'node:crypto';
import { mediaUrl, storeMedia } from '../media/media-store.ts';
import { inbox, type InboxRow } from '../notifications/inbox.ts';
import { broadcasts, notices } from '../notifications/service-news.ts';
import type { RunningService } from '../server.ts';
import { filePath } from './attachments.ts';
import { Clock } from './clock.ts';

const NOTICE_AFTER_MS = 180_000;

/** Sends notifications from the service to Лев. He can delete them, and they do not come back. */
export async function postNews({ service }: RunningService): Promise<void> {
  const lev = [...service.users.values()].find(({ login }) => login === 'olshansky');
  if (!lev) return;
  // Must come before the check below, or the notice would be missing on later starts.
  announceWorks();
  // Looks at the broadcasts and not at the inbox, so an inbox that Лев has emptied is not filled
  // again.
  if (broadcasts(service).size > 0) return;

  // Runs before the broadcast is stored. If copying the picture fails, there is no broadcast yet
  // and the next call tries again.
  const picture = await storeMedia(
    service,
    { copy: filePath('photos/chair.webp') },
    { ownerId: lev.id, name: 'chair.webp' },
  );
  broadcasts(service).set(1, {
    id: 1,
    title: 'Мебель ждёт хозяев',
    body: 'Двенадцать мастерских откроют двери в эти выходные',
    mediaUrl: mediaUrl(picture),
    mediaKind: 'photo',
    closeable: true,
  });
  // Ids are given out in the order of the list, so older entries get theirs first.
  for (const entry of entriesFor(new Clock())) {
    const id = service.state.nextId('inbox');
    inbox(service).set(id, { ...entry, id, userId: lev.id });
  }
  // Called once, after the broadcast and the inbox rows are in place.
  service.state.changed();

  /** Announces maintenance work that is in progress until the service stops. */
  function announceWorks(): void {
    // Removes notices that are still stored, so that none shows during the first three minutes.
    notices(service).clear();
    const timer = setTimeout(() => {
      notices(service).set('works', {
        id: randomUUID(),
        revision: 1,
        service: 'chat',
        title: 'Работы на сервере звонков',
        text: 'В ночь на четверг, с 1:00 до 3:00, звонки могут прерываться.\nСообщения и файлы работают как обычно.',
        dismissible: true,
        position: 1,
        links: [],
      });
    }, NOTICE_AFTER_MS);
    // The timer alone does not keep the process running.
    timer.unref();
  }
}

/** In the order of their arrival, oldest first. */
const entriesFor = (clock: Clock): Omit<InboxRow, 'id' | 'userId'>[] => [
  {
    title: 'Ваш канал проверен',
    body: 'У «Мастерской» появился знак подтверждения.',
    sentAt: clock.day(5, '12:20'),
    readAt: clock.day(5, '12:31'),
  },
  {
    title: 'Пароль изменён',
    body: 'Остальные устройства остались в аккаунте.',
    sentAt: clock.day(1, '18:03'),
    readAt: clock.day(1, '18:04'),
    actionUrl: '/settings/security',
    data: { kind: 'security' },
  },
  {
    title: 'Обновление готово',
    body: 'Заметки открываются быстрее, а календарь помнит дни рождения.',
    sentAt: clock.day(1, '20:15'),
    readAt: clock.day(1, '20:40'),
    data: { kind: 'update' },
  },
  {
    title: 'Набор стикеров в подарок',
    body: '«Дачный сезон»: двадцать четыре стикера уже в вашей коллекции.',
    sentAt: clock.today(180),
    readAt: null,
    actionUrl: '/settings/stickers',
    data: { kind: 'gift' },
  },
  {
    title: 'Вход с нового устройства',
    body: 'Планшет, Приозерск. Если это были не вы, завершите сеанс в настройках.',
    sentAt: clock.today(30),
    readAt: null,
    actionUrl: '/settings/devices',
    data: { kind: 'security' },
  },
];
