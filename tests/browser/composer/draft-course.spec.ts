/**
 * One person writes in one chat on a laptop, in its second tab and on a phone, in random order, over lines that die without a
 * word. In the end every word stands in a message, or in the field of every page.
 *
 *   SEED=7 COURSES=20 STEPS=30 npx playwright test tests/browser/composer/draft-course.spec.ts
 */

import type { BrowserContext, Page } from '@playwright/test';
import { editor } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

const { SEED = '1', COURSES = '1', STEPS = '12' } = process.env;
const LOGIN = 'olshansky';
const WORDS =
  'лодка вёсла мыс причал якорь туман чайка парус канат волна берег маяк ракушка сети удочка гавань штиль юнга борт компас';

const log = (page: Page) => page.getByRole('log', { name: 'Сообщения' });

/**
 * How long the person walks from one device to the other. Of two texts that are saved in the same moment, one can replace the
 * other while no socket tells of it: the service knows no versions.
 */
const WALK_MS = 2000;

/** How much of a line is dead. Behind some networks only the socket dies, while new requests pass. */
type Silence = 'none' | 'socket' | 'all';

/** Follows the cookie "silence". On a dead line pages send and hear nothing, and nobody tells them. */
function makeLineMortal(): void {
  const isSilent = (kinds = 'socket|all') => new RegExp(`silence=(${kinds})`).test(document.cookie);
  const ends: (() => void)[] = [];
  window.WebSocket = class extends WebSocket {
    constructor(...address: ConstructorParameters<typeof WebSocket>) {
      super(...address);
      ends.push(() => this.close());
      this.addEventListener('message', (event) => isSilent() && event.stopImmediatePropagation());
    }
    override send(data: string): void {
      if (!isSilent()) super.send(data);
    }
  };
  const { send } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.send = function (body) {
    if (isSilent()) ends.push(() => send.call(this, body));
    else send.call(this, body);
  };
  const { fetch } = window;
  window.fetch = (...request) =>
    isSilent('all') ? Promise.reject(new TypeError('Failed to fetch')) : fetch(...request);
  window.addEventListener('line-back', () => {
    for (const end of ends.splice(0)) end();
  });
}

/** Numbers from 0 to 1 that a seed repeats (mulberry32). */
function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}

interface Device {
  context: BrowserContext;
  silence: Silence;
}

interface Place {
  name: string;
  device: Device;
  page?: Page;
}

for (let seed = Number(SEED); seed < Number(SEED) + Number(COURSES); seed += 1) {
  test(`no word is lost of a draft that is written in three places over dying lines, seed ${seed}`, async ({
    visits,
    service,
  }) => {
    const random = randomFrom(seed);
    const pick = <T>(choices: readonly T[]): T => choices[Math.floor(random() * choices.length)] as T;
    const { chats } = (await service.as(LOGIN, 'GET /chats')) as { chats: { id: number }[] };
    const chat = chats.find((one) => JSON.stringify(one).includes('Глеб Осокин'));

    const begin = async (phone: boolean): Promise<Device> => {
      const context = await visits.begin({ phone });
      await context.addInitScript(makeLineMortal);
      await context.request.post('/__control/sign-in', { data: { login: LOGIN } });
      return { context, silence: 'none' };
    };
    const [laptop, phone] = [await begin(false), await begin(true)];
    const places: Place[] = [
      { name: 'laptop', device: laptop },
      { name: 'tab', device: laptop },
      { name: 'phone', device: phone },
    ];
    const silence = async (device: Device, value: Silence) => {
      const { context } = device;
      device.silence = value;
      await context.addCookies([{ name: 'silence', value, url: service.url }]);
      if (value !== 'none') return;
      for (const page of context.pages()) await page.evaluate(() => dispatchEvent(new Event('line-back')));
    };
    const open = async (place: Place): Promise<Page> => {
      if (place.page) return place.page;
      // Nobody can open a page without any line.
      if (place.device.silence === 'all') await silence(place.device, 'none');
      place.page = await place.device.context.newPage();
      await place.page.goto(`/m/${chat?.id}`);
      await expect(editor(place.page)).toBeVisible();
      return place.page;
    };

    const words = WORDS.split(' ');
    const written: string[] = [];
    let device = laptop;
    const walkTo = async (place: Place): Promise<Page> => {
      const page = await open(place);
      if (place.device !== device) await page.waitForTimeout(WALK_MS);
      device = place.device;
      return page;
    };
    const steps = {
      write: async (place: Place) => {
        const field = editor(await walkTo(place));
        const word = words[written.length] ?? `слово${written.length}`;
        written.push(word);
        await field.press('Control+End');
        await field.pressSequentially(`${(await field.inputValue()) && ' '}${word}`, { delay: 40 });
        return word;
      },
      send: async (place: Place) => editor(await walkTo(place)).press('Enter'),
      wait: async () => new Promise((resolve) => setTimeout(resolve, random() * 2500)),
      die: async (place: Place) => {
        const kind = pick(['socket', 'all'] as const);
        await silence(place.device, kind);
        return kind;
      },
      revive: (place: Place) => silence(place.device, 'none'),
      close: async (place: Place) => {
        await place.page?.close();
        place.page = undefined;
      },
    };
    const course = 'write write write write write write wait wait die die revive close close send'.split(' ');
    const done: string[] = [];
    for (const place of places) await open(place);
    for (let count = 0; count < Number(STEPS); count += 1) {
      const name = pick(course) as keyof typeof steps;
      const place = pick(places);
      done.push([name, place.name, await steps[name](place)].join(' '));
    }

    for (const one of [laptop, phone]) await silence(one, 'none');
    const pages = await Promise.all(places.map(open));
    const lost = async () => {
      const fields = await Promise.all(pages.map((page) => editor(page).inputValue()));
      const logs = await Promise.all(pages.map((page) => log(page).innerText()));
      const isKept = (word: string) =>
        fields.every((text) => text.includes(word)) || logs.some((text) => text.includes(word));
      return written.filter((word) => !isKept(word));
    };
    await expect.poll(lost, { message: done.join(', '), timeout: 60_000 }).toEqual([]);
  });
}
