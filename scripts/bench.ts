/** `npm run bench` measures the speed of the built app, compared with a plain page that shows the same content. */

import { answeringCall } from './bench/call.ts';
import { requestsOfFirstLoad, scriptsOfFirstLoad } from './bench/first-load.ts';
import type { Figure, Measurement } from './bench/figure.ts';
import { redrawn } from './bench/incoming-message.ts';
import { longList } from './bench/long-list.ts';
import { memory } from './bench/memory.ts';
import { openingChat } from './bench/open-chat.ts';
import { memoryOfPictures, scrollingPictures } from './bench/pictures.ts';
import { makePlainPage } from './bench/plain-page.ts';
import { reload } from './bench/reload.ts';
import { openScene } from './bench/scene.ts';
import { uploadMemory, uploadTime } from './bench/upload.ts';
import { sending, sendingInLongChat, typing } from './bench/write-message.ts';
import { buildClientWhenChanged } from './lib/client-build.ts';
import { installBrowser } from './lib/install-browser.ts';

/**
 * The figures share one scene and run in this order, which is also the order of the rows in the
 * table. A name is the key of its row, so two figures with the same name would leave only one row.
 */
const FIGURES = [
  scriptsOfFirstLoad,
  requestsOfFirstLoad,
  reload,
  openingChat,
  sending,
  sendingInLongChat,
  typing,
  redrawn,
  longList,
  memory,
  uploadTime,
  uploadMemory,
  scrollingPictures,
  memoryOfPictures,
  answeringCall,
];

if (!installBrowser()) process.exit(1);
await buildClientWhenChanged();
const scene = await openScene({ chats: 80, messages: 2100, otherMessages: 60 });
// The plain page is made from what the app shows in this scene, so it has to exist before the
// figures that compare with it.
await makePlainPage(scene);

const rows: Record<string, object> = {};
for (const figure of FIGURES) {
  console.log(`${figure.name}…`);
  // One figure at a time, because figures running together would slow each other down.
  rows[figure.name] = toRow(figure, await figure.measure(scene));
}
await scene.close();
console.table(rows);

function toRow({ unit, aim, floorName = 'простая страница' }: Figure, { app, floor }: Measurement) {
  // The conversion back to a number drops a trailing zero: 12.04 is written as 12, not 12.0.
  const write = (value: number) => `${Number(value.toFixed(1))} ${unit}`;
  const ratio = floor === undefined ? undefined : app / floor;
  // The exact value is compared, not the written one: with a limit of 16.7, a value of 16.74 is
  // shown as 16.7 but misses the aim. A multiple needs a floor: 90 against 50 is 1.8 and meets an
  // aim of 2, while a missing floor never does. NaN misses both kinds of aim.
  const isReached = 'times' in aim ? ratio !== undefined && ratio <= aim.times : app <= aim.most;
  return {
    приложение: write(app),
    'для сравнения': floor === undefined ? '' : `${write(floor)}, ${floorName}`,
    отношение: ratio === undefined ? '' : `${ratio.toFixed(1)} ×`,
    цель: 'times' in aim ? `до ${aim.times} ×` : `до ${write(aim.most)}`,
    итог: isReached ? 'да' : 'НЕТ',
  };
}
