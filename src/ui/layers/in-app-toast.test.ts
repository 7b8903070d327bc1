/*
 * Runs the toast store through replacement, late hiding and overflow in one test, whose steps
 * build on each other because they share the module's state.
 */
import { expect, it } from 'vitest';
import { hideInAppToast, showInAppToast, useInAppToasts } from './in-app-toast';

const shown = () => useInAppToasts.getState().toasts.map(({ body }) => body);

it('replaces a toast with the same id, and removes the oldest one when there are too many', () => {
  showInAppToast({ id: 'location', body: 'Запрашиваем' });
  const [asked] = useInAppToasts.getState().toasts;
  showInAppToast({ body: 'Скопировано' });
  showInAppToast({ id: 'location', body: 'Готово' });
  expect(shown()).toEqual(['Готово', 'Скопировано']);

  // The time of the first toast is over, but its replacement stays.
  if (asked) hideInAppToast(asked);
  // Hiding compares objects, not ids, so the replaced object matches nothing.
  expect(shown()).toHaveLength(2);

  // Two toasts are left, so these make four, and the limit of three drops the oldest, "Готово".
  showInAppToast({ body: 'Скопировано' });
  showInAppToast({ body: 'Удалено' });
  expect(shown()).toEqual(['Скопировано', 'Скопировано', 'Удалено']);
});
