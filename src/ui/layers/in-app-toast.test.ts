import { expect, it } from 'vitest';
import { hideInAppToast, showInAppToast, useInAppToasts } from './in-app-toast';

const shown = () => useInAppToasts.getState().toasts.map(({ id, body }) => `${id} ${body}`);
const show = (id: string, body: string) => showInAppToast({ id, chatId: '', body });

it('lets a toast take the place of the one with its id, and drops the oldest of too many', () => {
  show('location', 'Запрашиваем');
  const [asked] = useInAppToasts.getState().toasts;
  show('copy-1', 'Скопировано');
  show('location', 'Готово');
  expect(shown()).toEqual(['location Готово', 'copy-1 Скопировано']);

  // The time of the first one is up: what replaced it stays.
  if (asked) hideInAppToast(asked);
  expect(shown()).toHaveLength(2);

  show('copy-2', '');
  show('copy-3', '');
  expect(shown()).toEqual(['copy-1 Скопировано', 'copy-2 ', 'copy-3 ']);
});
