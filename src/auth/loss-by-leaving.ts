import { readShares } from '../location/stored-shares';
import { hasUnstoredWork } from '../platform/browser/page-hold';

/**
 * What the user would lose if this page gave way to that of another account, in sentences for a question. Empty if everything
 * is stored.
 */
export function lossByLeaving(): string {
  const losses = [
    hasUnstoredWork() && 'Неопубликованная история, несохранённая правка, запись или выбранные файлы пропадут.',
    readShares().length > 0 && 'Передача вашей геопозиции завершится.',
  ];
  return losses.filter(Boolean).join(' ');
}
