import { readShares } from '../location/stored-shares';
import { keepScreenAwake } from '../platform/browser/keep-awake';
import { hasUnstoredWork } from '../platform/browser/page-hold';

/**
 * What would be lost or stand still if this page gave way to that of another account, in sentences for a question. Else empty.
 */
export function lossByLeaving(): string {
  const losses = [
    hasUnstoredWork() && 'Неопубликованная история, несохранённая правка, запись или выбранные файлы пропадут.',
    keepScreenAwake.holders.has('upload') && 'Отправка файлов прервётся.',
    readShares().length > 0 && 'Передача вашей геопозиции завершится.',
  ];
  return losses.filter(Boolean).join(' ');
}
