import { type Figure, inTurns } from './figure.ts';
import { openScene, type Scene } from './scene.ts';

const SHORT = 500;
const LONG = 5000;
/** The page compares the list with the service's after it is shown. A reload in the middle of that would wait for it. */
const REST_MS = 3000;

export const longList: Figure = {
  name: `Перезагрузка со списком из ${LONG} чатов`,
  unit: 'мс',
  aim: { times: 2 },
  floorName: `${SHORT} чатов`,
  measure: async () => {
    const [long, short] = [
      await openScene({ chats: LONG, messages: 1 }),
      await openScene({ chats: SHORT, messages: 1 }),
    ];
    const load = async ({ page }: Scene) => {
      await page.goto('/m');
      const time = await page.evaluate(() => window.probe.result());
      await page.waitForTimeout(REST_MS);
      return [time];
    };
    const times = await inTurns(
      15,
      () => load(long),
      () => load(short),
    );
    await Promise.all([long.close(), short.close()]);
    return times;
  },
};
