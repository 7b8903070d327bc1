/**
 * The client's core without screens: a signed-in page that keeps its data up to date. Tests compare the stores of such
 * pages, because screens would show the same data.
 */

import type { Page } from '@playwright/test';
import type { Chat } from '../../../src/core/records/chat.ts';
import type { Message } from '../../../src/core/records/message.ts';
import { simulateShell } from '../../../src/platform/testing/simulated-shell.ts';
import { expect, test as base } from './fixtures.ts';
import { serveEmptyPage } from './sources.ts';

export { expect };

type CoreModule = Record<string, (...args: unknown[]) => unknown>;

export class CoreClient {
  constructor(readonly page: Page) {}

  /** Reloads the page. */
  async open(): Promise<void> {
    await this.page.goto('/');
    await this.page.evaluate(async () => {
      const load = (path: string) => import(path);
      const { rememberedUser, useAuthStore } = await load('/src/core/stores/auth-store.ts');
      const { useSettingsStore } = await load('/src/core/stores/settings-store.ts');
      const { apiClient } = await load('/src/core/api/api-client.ts');
      const { transformUser } = await load('/src/core/records/transform-user.ts');
      const { startRealtimeSync } = await load('/src/core/realtime/realtime-sync.ts');
      const { startChatListLoader } = await load('/src/core/realtime/chat-list-loader.ts');
      const { awaitOwner, setOwnerQuestion } = await load('/src/core/connection/connection-owner.ts');
      const askWhoIsSignedIn = async () => {
        const nameOwner = awaitOwner();
        const user = transformUser((await apiClient.get('/me', { as: 'session' })).data);
        nameOwner(user.id);
        return user;
      };
      setOwnerQuestion(askWhoIsSignedIn);
      useAuthStore.getState().setUser(await askWhoIsSignedIn().catch(rememberedUser));
      useSettingsStore.getState().setSettings({});
      startRealtimeSync(useAuthStore.getState().user.id);
      startChatListLoader();
    });
  }

  /** Blocks requests for messages. From now on, only events can bring them. */
  async hearOnly(): Promise<void> {
    const isMessagePage = ({ pathname }: URL) => /^\/api\/chat\/chats\/\d+\/messages$/.test(pathname);
    await this.page.context().route(isMessagePage, (route) => route.abort());
  }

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

  /** Calls an action of the chat store. */
  act(action: string, ...args: unknown[]): Promise<void> {
    return this.page.evaluate(
      async ([name, values]) => {
        const { useChatStore } = (await import('/src/core/stores/chat-store.ts' as string)) as {
          useChatStore: { getState: () => CoreModule };
        };
        useChatStore.getState()[name]?.(...values);
      },
      [action, args] as const,
    );
  }

  chats(): Promise<Chat[]> {
    return this.page.evaluate(async () => {
      const { useChatStore } = await import('/src/core/stores/chat-store.ts' as string);
      return useChatStore.getState().chats as Chat[];
    });
  }

  async chat(chatId: string): Promise<Chat | undefined> {
    return (await this.chats()).find(({ id }) => id === chatId);
  }

  async messages(chatId: string): Promise<Message[]> {
    return (await this.chat(chatId))?.messages ?? [];
  }

  /** The text in the chat's row: its preview, or else the last loaded message. */
  async rowText(chatId: string): Promise<string | undefined> {
    const chat = await this.chat(chatId);
    return chat?.preview || chat?.messages?.at(-1)?.text;
  }

  /** The texts of the people in a chat. */
  async texts(chatId: string): Promise<string[]> {
    return (await this.messages(chatId)).filter(({ system }) => !system).map(({ text }) => text);
  }

  /** Chats in which somebody is active, for example ["7", "typing"]. */
  typing(): Promise<[string, string][]> {
    return this.page.evaluate(async () => {
      const { useRealtimeStore } = await import('/src/core/stores/realtime-store.ts' as string);
      return [...useRealtimeStore.getState().typingActions] as [string, string][];
    });
  }
}

interface Fixtures {
  /** The core of a signed-in person, with its own browser or phone. */
  openCoreAs: (login: string, options?: { inShell?: boolean }) => Promise<CoreClient>;
}

export const test = base.extend<Fixtures>({
  openCoreAs: async ({ visits, service }, provide) => {
    await provide(async (login, { inShell = false } = {}) => {
      const context = await visits.begin();
      await serveEmptyPage(context, service.url);
      if (inShell) {
        const shell = await simulateShell(context);
        shell.phone.secureStore.set('chat-auth-token', await service.signIn(login));
      } else {
        await context.request.post('/__control/sign-in', { data: { login } });
      }
      const client = new CoreClient(await context.newPage());
      await client.open();
      // Events before the connection are lost until the next chat list loads.
      await expect.poll(() => client.call('connection/socket', 'isSocketConnected')).toBe(true);
      await expect.poll(() => client.chats()).not.toEqual([]);
      return client;
    });
  },
});
