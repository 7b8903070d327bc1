/** Asks for a fresh point of a shared position, and tells the user the result. */

import { messageOf } from '../../core/api/api-errors';
import type { Message } from '../../core/records/message';
import { refreshLiveLocation } from '../../location/live-location';
import { requestLiveLocationRefresh } from '../../location/live-location-api';
import { applyLiveLocationUpdate } from '../../location/live-location-updates';
import { type InAppToast, showInAppToast } from '../../ui/layers/in-app-toast';

/** Never fails. */
export async function refreshOwnLiveLocation(chatId: string, { id, location }: Message): Promise<void> {
  // The notice id contains the message id, so refreshes of two different messages don't replace
  // each other's notices.
  const tell = tellerFor(`live-location-refresh-${id}`, chatId);
  try {
    // Awaited inside the try, so that a rejection ends in the error notice below and not in the
    // caller.
    await refreshLiveLocation(chatId, location?.shareId ?? '');
    tell('Геопозиция обновляется', 'Запросили свежие координаты на устройстве отправителя.', 'success');
  } catch (error) {
    const body = messageOf(error, 'Проверьте доступ к геолокации и интернет.');
    tell('Не удалось обновить геопозицию', body, 'error');
  }
}

/** Never fails. */
export async function requestPeerLiveLocation(chatId: string, { id, location }: Message): Promise<void> {
  const tell = tellerFor(`live-location-request-${id}`, chatId);
  // Shown before the request, since the answer depends on another device. The later notices have
  // the same id and take its place.
  tell('Запрашиваем геопозицию', 'Ждём свежую точку с устройства отправителя…');
  try {
    const fresh = await requestLiveLocationRefresh(chatId, location?.shareId ?? '');
    // No fresh point is not treated as an error: the notice has no tone, and the stored position
    // stays as it was.
    if (!fresh) {
      const body = 'Устройство пока не передало новую точку. Показываем последнее полученное положение.';
      return tell('Ждём свежую геопозицию', body);
    }
    // Runs before the success notice and inside the try, so a failure to apply the point is
    // reported as an error too.
    applyLiveLocationUpdate(chatId, id, fresh.location);
    tell('Геопозиция обновлена', 'Получили новую точку с устройства отправителя.', 'success');
  } catch (error) {
    tell('Не удалось отправить запрос', messageOf(error, 'Передача геопозиции недоступна.'), 'error');
  }
}

/** Shows the result of a request in place of the earlier notice about the same message. */
const tellerFor =
  (id: string, chatId: string) =>
  (title: string, body: string, tone?: InAppToast['tone']): void =>
    showInAppToast({ id, chatId, title, body, tone });
