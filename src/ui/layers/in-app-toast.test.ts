import { expect, it } from 'vitest';
import { hideInAppToast, showInAppToast, useInAppToasts } from './in-app-toast';

const shown = () => useInAppToasts.getState().toasts.map(({ body }) => body);

it('lets a toast take the place of the one with its id, and drops the oldest of too many', () => {
  showInAppToast({ id: 'location', body: 'Запрашиваем' });
  const [asked] = useInAppToasts.getState().toasts;
  showInAppToast({ body: 'Скопировано' });
  showInAppToast({ id: 'location', body: 'Готово' });
  expect(shown()).toEqual(['Готово', 'Скопировано']);

  // The time of the first one is up: what replaced it stays.
  if (asked) hideInAppToast(asked);
  expect(shown()).toHaveLength(2);

  showInAppToast({ body: 'Скопировано' });
  showInAppToast({ body: 'Удалено' });
  expect(shown()).toEqual(['Скопировано', 'Скопировано', 'Удалено']);
});
