/** Measures times inside a page, in the same way for the app and the plain page. */

import { openDB } from 'idb';

declare global {
  interface Window {
    probe: typeof probe;
  }
  const scheduler: { postTask: (work: () => void, options: { priority: 'user-blocking' }) => Promise<void> };
}

/** The number of rows that the chat list shows first. */
const FIRST_ROWS = 80;
const PATIENCE_MS = 20_000;

/** Resolves when the current content of the page has been painted. */
const painted = () =>
  new Promise<void>((resolve) => {
    // The task runs after the frame. It also runs before the next frame, even if an animation is running.
    requestAnimationFrame(() => void scheduler.postTask(resolve, { priority: 'user-blocking' }));
  });

/** Resolves when the page has this many new elements. */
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
  /** The last result. At first, this is the time from the start of the page to the painted chat list. */
  result: () => result,

  /** Measures the time from the next press on a chat to this many painted messages. */
  timeOpening(messages: number): void {
    const ready = drawn('[data-msg-id]', messages).then(painted);
    result = nextEvent('pointerdown').then(({ timeStamp }) => ready.then(() => performance.now() - timeStamp));
  },

  /** Measures the time from the next key press to its painted result. */
  timeKey(): void {
    result = nextEvent('keydown').then(({ timeStamp }) => painted().then(() => performance.now() - timeStamp));
  },

  /** Counts the frames from the next key press to the frame with the new message. */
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

  /** The number of chats in the app's cache. */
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
