/**
 * The client's core without its screens: a page that is signed in, keeps itself up to date, and lets a test call
 * any module. What two such pages know of each other is what their screens would show.
 */

import { fileURLToPath } from 'node:url';
import type { Page } from '@playwright/test';
import { createServer } from 'vite';
import { test as base } from './fixtures.ts';
import { Visits } from './visits.ts';

export { expect } from './fixtures.ts';

const ROOT = fileURLToPath(new URL('../..', import.meta.url));
const EMPTY_PAGE = `<!doctype html><script>__APP_VERSION__ = '2.0.0'; __APP_BUILD__ = '7'; __BUILD_DATE__ = ''</script>`;

/** One module of the core as the page sees it; tests name the functions that they call. */
type CoreModule = Record<string, (...args: unknown[]) => unknown>;

export class CoreClient {
  constructor(
    readonly page: Page,
    readonly userId: string,
  ) {}

  /** Calls a function of a core module: `client.call('api/chats-api', 'getChat', '7')`. */
  call<T = unknown>(module: string, name: string, ...args: unknown[]): Promise<T> {
    return this.page.evaluate(
      async ([path, fn, values]) => {
        const exports = (await import(path)) as CoreModule;
        return exports[fn]?.(...values) as never;
      },
      [`/src/core/${module}.ts`, name, args] as const,
    );
  }

  /** A chat of the list as it stands now. */
  chat(chatId: string): Promise<Chat | undefined> {
    return this.page.evaluate(async (id) => {
      const { useChatStore } = await import('/src/core/stores/chat-store.ts' as string);
      return useChatStore.getState().chats.find((chat: { id: string }) => chat.id === id);
    }, chatId);
  }
}
