/** Takes times inside a page, in the app and on the plain page alike. */

import { openDB } from 'idb';

declare global {
  interface Window {
    probe: typeof probe;
  }
}

/** How many rows of the chat list are drawn at first. */
const FIRST_ROWS = 80;
const PATIENCE_MS = 20_000;

/** Resolves once everything that stands in the page now has been painted. */
const painted = () =>
  new Promise<void>((resolve) => {
    // The task comes after the frame, and before the next one where something keeps moving.
    requestAnimationFrame(() => void scheduler.postTask(resolve, { priority: 'user-blocking' }));
  });

/** Resolves as soon as so many elements stand in the page that were not there before. */
function drawn(selector: string, count: number): Promise<void> {
  const before = new Set(document.querySelectorAll(selector));
  const isThere = () => {
    const elements = [...document.querySelectorAll(selector)];
    return elements.length >= count && elements.filter((element) => !before.has(element)).length >= count;
  };
  return new Promise((resolve, reject) => {
    const observer = new MutationObserver(() => {
      if (!isThere()) return;
      observer.disconnect();
      resolve();
    });
    setTimeout(() => reject(new Error(`Fewer than ${count} new ${selector}`)), PATIENCE_MS);
    observer.observe(document, { childList: true, subtree: true });
  });
}

const nextEvent = (type: string) =>
  new Promise<Event>((resolve) => {
    addEventListener(type, resolve, { capture: true, once: true });
  });

let result: Promise<number> = drawn('.list-pane [role="group"]', FIRST_ROWS)
  .then(painted)
  .then(() => performance.now());

const probe = {
  /** What was measured last. At first that is the time from the page's start to its painted chat list. */
  result: () => result,

  /** Will measure from the next press on a chat until so many messages are painted. */
  timeOpening(messages: number): void {
    const ready = drawn('[data-msg-id]', messages).then(painted);
    result = nextEvent('pointerdown').then(({ timeStamp }) => ready.then(() => performance.now() - timeStamp));
  },

  /** Will measure from the next key press until what it changed is painted. */
  timeKey(): void {
    result = nextEvent('keydown').then(({ timeStamp }) => painted().then(() => performance.now() - timeStamp));
  },

  /** Will count the frames from the next key press to the one that shows a new message. */
  countFrames(): void {
    let isDrawn = false;
    void drawn('[data-msg-id]', 1).then(() => {
      isDrawn = true;
    });
    result = nextEvent('keydown').then(async () => {
      let frames = 0;
      do {
        await painted();
        frames += 1;
      } while (!isDrawn);
      return frames;
    });
  },

  /** How many chats the app has in its cache. */
  async cachedChats(): Promise<number> {
    const { name } = (await indexedDB.databases()).find((database) => database.name?.startsWith('chat-list-')) ?? {};
    if (!name) return 0;
    const database = await openDB(name);
    const count = await database.count('chats');
    database.close();
    return count;
  },
};

window.probe = probe;
