import { hasUnstoredWork } from '../platform/browser/page-hold';

/** What the user would lose if this page ended now, as a sentence for a question. Empty if everything is stored. */
export const lossByLeaving = (): string =>
  hasUnstoredWork() ? 'Неопубликованная история, несохранённая правка, запись или выбранные файлы пропадут.' : '';
