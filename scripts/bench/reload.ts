/*
 * Loads the chat list of the app and its copy without a framework, and takes each time from the
 * probe in the page.
 */
import { type Figure, inTurns } from './figure.ts';
import { PLAIN_PAGE } from './plain-page.ts';

export const reload: Figure = {
  name: 'Перезагрузка до списка из 80 чатов',
  unit: 'мс',
  aim: { times: 2 },
  measure: ({ page }) => {
    const load = async (path: string) => {
      await page.goto(path);
      return [await page.evaluate(() => window.probe.result())];
    };
    return inTurns(
      30,
      () => load('/m'),
      () => load(PLAIN_PAGE),
    );
  },
};
