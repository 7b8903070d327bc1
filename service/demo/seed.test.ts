/*
 * Starts a whole service in memory and checks the demo it contains, through the rows, through the
 * chat list as the main account sees it, and over HTTP. The tests of the demo share one running
 * service, and one of them changes it on purpose. The last test needs no service: it checks the
 * clock that gives the demo its times.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { type RunningService, startService } from '../server.ts';
import { chatFor } from '../chats/chat-view.ts';
import { Clock } from './clock.ts';

let running: RunningService;

beforeAll(async () => {
  running = await startService({ port: 0, dataDir: null, distDir: 'none' });
});
afterAll(() => running.close());

/**
 * Looks the account up by login, since ids are given at run time. Throwing here gives a clear
 * failure instead of an undefined user further on.
 */
function findLev({ service }: RunningService) {
  const lev = [...service.users.values()].find(({ login }) => login === 'olshansky');
  if (!lev) throw new Error('no Лев');
  return lev;
}

describe('the demo', () => {
  it('shows Лев the chats of a busy day', () => {
    const { service } = running;
    const lev = findLev(running);
    const list = service.chats
      .membershipsOf(lev.id)
      .flatMap(({ chatId }) => service.chats.chat(chatId) ?? [])
      .map((chat) => chatFor(service, lev, chat));
    const find = (title: string) => list.find((chat) => 'title' in chat && chat.title === title);
    expect(find('Мастерская «Ольха»')).toMatchObject({ pinned: true, unreadCount: 3, pinnedMessages: { length: 3 } });
    expect(find('Соседи, дом 14')?.unreadCount).toBeGreaterThan(99);
    expect(find('Семья')?.unreadCount).toBe(1);
    const talkedToday = list.filter(
      (chat) => new Date(chat.lastMessage?.createdAt ?? 0).getDate() === new Date().getDate(),
    );
    expect(talkedToday.length).toBeGreaterThanOrEqual(8);
  });

  it('is new in each service, whatever people have changed in another one', async () => {
    // The change stays in the shared service. If both services took the settings object straight
    // from the sketches, the second one would now have the theme too; the clone in addPerson
    // prevents that.
    findLev(running).settings.theme = 'dark';
    const second = await startService({ port: 0, dataDir: null, distDir: 'none' });
    expect(findLev(second).settings).not.toHaveProperty('theme');
    await second.close();
  });

  it('contains no missing pictures, sounds or files', async () => {
    const state = JSON.stringify([
      ...running.service.users.values(),
      ...running.service.state.table('chats').values(),
      ...running.service.state.table('messages').values(),
    ]);
    // An address ends at the closing quote of its JSON string. Without a match the result is null,
    // which gives an empty set, and the next check fails.
    const addresses = new Set(state.match(/\/(?:v2\/media|assets\/images\/stickers)\/[^"]+/g));
    expect(addresses.size).toBeGreaterThan(40);
    for (const address of addresses) {
      const response = await fetch(running.url + address, { method: 'HEAD' });
      // The address is compared along with the status so that a failure shows which file is
      // missing.
      expect([address, response.status]).toEqual([address, 200]);
      expect(Number(response.headers.get('content-length'))).toBeGreaterThan(0);
    }
  });
});

// Ten minutes after midnight is the hard case: 480 minutes earlier would be the day before, yet
// the time must stay on the 2nd and in order.
it.each(['2026-03-02T00:10:00', '2026-03-02T09:00:00', '2026-03-02T23:50:00'])('stays today at %s', (start) => {
  const clock = new Clock(new Date(start));
  const times = [clock.day(1, '23:59'), clock.today(480), clock.today(60), clock.today(1), clock.start.toISOString()];
  // The copy matters, because sort works in place and would otherwise make both sides equal.
  expect([...times].sort()).toEqual(times);
  expect(new Date(clock.today(480)).getDate()).toBe(2);
});
