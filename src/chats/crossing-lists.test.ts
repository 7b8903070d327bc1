/**
 * Random courses in which archiving, muting and pinning cross with another device of the user, with refusals, with new
 * messages, with breaks of the line and with chat lists that grow old on their way. In the end, the screen must show what
 * the service has.
 */

import { expect, test, vi } from 'vitest';
import { apiClient } from '../core/api/api-client';
import { ApiError } from '../core/api/api-errors';
import { type SocketRequestOptions, socketApiRequest } from '../core/api/socket-request';
import { handleChatBulk } from '../core/realtime/chat-events';
import { refreshChatsHttp } from '../core/realtime/chat-list-loader';
import { handleMessageNew } from '../core/realtime/message-events';
import type { User } from '../core/records/user';
import { useAuthStore } from '../core/stores/auth-store';
import { findChat, useChatStore } from '../core/stores/chat-store';
import { pause } from '../platform/browser/pause';
import { createRandom } from '../platform/testing/seeded-random';
import { setChatMuted, toggleChatArchived, toggleChatPinned } from './chat-actions';

// With these modules replaced, a course has only two ways out: changes go through the socket mock
// and chat lists through the get mock, and live() gives both their behaviour anew for each seed.
vi.mock('../core/api/socket-request', () => ({ socketApiRequest: vi.fn() }));
vi.mock('../core/api/api-client', () => ({ apiClient: { get: vi.fn() } }));
// Recovery and warm-up do nothing here, so they add no requests of their own to a course.
vi.mock('../core/realtime/message-recovery', () => ({ scheduleMessageRecovery: () => {} }));
vi.mock('../core/realtime/chat-warmup', () => ({ warmUpChatList: () => {}, scheduleChatWarmup: () => {} }));

const LONGEST_MS = 3000;

/** One course. Returns what the screen shows and what the service has. */
async function live(seed: number, refuses: boolean): Promise<[shown: string, held: string]> {
  const random = createRandom(seed);
  // Each seed has its own pair of chats, for example 10002 and 10003 for seed 1, so nothing that
  // the stores remember about earlier courses can touch this one.
  const ids = [2 * seed, 2 * seed + 1].map((id) => String(10_000 + id));
  const anyId = () => ids[random(2)] as string;
  let lastId = seed * 100;
  // The service's side of the course. The requests, the other device and new messages change it
  // directly, and the screen learns of it only through answers, events and lists.
  const held = new Map(ids.map((id) => [id, { archived: false, muted: false, pinned: false, lastId: 1 }]));
  const marks = (id: string) => held.get(id) as { archived: boolean; muted: boolean; pinned: boolean; lastId: number };
  let lastEventAt = 0;
  let isLineBroken = false;
  /** Events and answers to changes share the socket. */
  const tell = (event: () => void, onLoss = () => {}) => {
    // On a broken line an event is lost without a trace, while an answer turns into a failure of
    // its request.
    if (isLineBroken) return onLoss();
    // Delivery never overtakes. If one event is due at 1200 ms and the next one draws 300 ms, the
    // second also waits until 1200 and fires after the first.
    lastEventAt = Math.max(lastEventAt, Date.now() + random(LONGEST_MS / 2));
    setTimeout(event, lastEventAt - Date.now());
  };
  // Both "mute" and "unmute" end with "mute", so the first test picks the field and the comparison
  // picks its value.
  const setMarks = (id: string, action: string) =>
    Object.assign(
      marks(id),
      action.endsWith('mute') ? { muted: action === 'mute' } : { archived: action === 'archive' },
    );

  // The change reaches the service before the answer sets out. When the line breaks in between,
  // the request fails although the service has the change, and only a later list can show that.
  vi.mocked(socketApiRequest).mockImplementation(async ({ path, body = {} }: SocketRequestOptions) => {
    await pause(random(LONGEST_MS / 2));
    const isRefused = refuses && random(4) === 0;
    const [, id = ''] = /^\/chats\/(\d+)$/.exec(path) ?? [];
    if (!isRefused && id) marks(id).pinned = body.pinned === true;
    else if (!isRefused) for (const one of body.chatIds as number[]) setMarks(String(one), String(body.action));
    await new Promise<void>((resolve, reject) => tell(resolve, () => reject(new Error('Socket disconnected'))));
    if (isRefused) throw new ApiError('Нельзя', 403);
    return {};
  });
  // The marks are copied between two pauses, so a list can be up to 1.5 seconds old when it
  // arrives and may contradict newer events.
  vi.mocked(apiClient.get).mockImplementation(async () => {
    await pause(random(LONGEST_MS / 2));
    const chats = ids.map((id) => ({
      id: Number(id),
      type: 'group',
      title: 'Сад',
      ...marks(id),
      lastMessage: { id: marks(id).lastId, body: 'Полил', from: 'them' },
      pinnedAt: marks(id).pinned ? '2025-03-01T10:00:00.000Z' : null,
    }));
    await pause(random(LONGEST_MS / 2));
    if (isLineBroken) throw new Error('Offline');
    return { data: { chats } } as never;
  });
  const readList = () => void refreshChatsHttp().catch(() => {});
  const breakLine = () => {
    // The line breaks only when nothing is on its way, because tell() cannot take back an event
    // that already has its timer.
    if (isLineBroken || lastEventAt > Date.now()) return;
    isLineBroken = true;
    const restore = () => {
      isLineBroken = false;
      readList();
    };
    setTimeout(restore, random(LONGEST_MS));
  };
  useChatStore.setState({ chats: [] });
  readList();
  // Both pauses of a list stay below 1.5 seconds, so the first list has arrived by now and the
  // steps find chats to act on.
  await vi.advanceTimersByTimeAsync(LONGEST_MS);

  // The chat is looked up when the step runs, so a toggle starts from what the screen shows, even
  // where the service differs.
  const change = (act: (chat: NonNullable<ReturnType<typeof findChat>>) => void) => () => {
    const chat = findChat(anyId());
    if (chat) act(chat);
  };
  const steps = [
    change(toggleChatArchived),
    change(toggleChatPinned),
    change(({ id, muted }) => setChatMuted(id, !muted)),
    readList,
    readList,
    breakLine,
    () => {
      const [id, messageId] = [anyId(), (lastId += 1)];
      const { archived, muted } = marks(id);
      // A new message brings an archived chat back to the list unless it is muted. The service
      // applies this even when the event is lost.
      Object.assign(marks(id), { lastId: messageId, archived: archived && muted });
      const message = { id: messageId, chatId: Number(id), senderId: 7, body: 'Полил' };
      tell(() => void handleMessageNew({ message }));
    },
    () => {
      // What another device does meanwhile cannot be told from an old record.
      if (isLineBroken) return;
      const [id, action] = [anyId(), ['archive', 'unarchive', 'mute', 'unmute'][random(4)] as string];
      setMarks(id, action);
      tell(() => void handleChatBulk({ action, updatedChatIds: [Number(id)], deletedChatIds: [] }));
    },
  ];
  // Steps follow each other within 900 ms while a request may take almost 3 seconds, so several
  // changes, lists and events are usually under way together.
  for (let count = 0; count < 12; count += 1) {
    steps[random(steps.length)]?.();
    await vi.advanceTimersByTimeAsync(random(900));
  }
  // Long enough for the line to return and for the remaining requests and events to finish before
  // the last list is read.
  await vi.advanceTimersByTimeAsync(12 * LONGEST_MS);
  readList(); // When two devices change the same at once, the next list decides.
  await vi.advanceTimersByTimeAsync(LONGEST_MS);
  // Missing marks count as false, so a chat reads like "true,false,false" on both sides.
  const view = (read: (id: string) => { archived?: boolean; muted?: boolean; pinned?: boolean } | undefined) =>
    ids.map((id) => [read(id)?.archived, read(id)?.muted, read(id)?.pinned].map(Boolean).join()).join(' | ');
  return [view(findChat), view(marks)];
}

test.each([false, true])('the chat list agrees with the service, with refusals: %s', async (refuses) => {
  vi.useFakeTimers({ now: Date.parse('2025-03-01T12:00:00Z') });
  vi.stubGlobal('window', new EventTarget());
  useAuthStore.setState({ user: { id: '5' } as User });
  const courses = Number(process.env.COURSES ?? 300);
  const wrong: string[] = [];
  for (let seed = 1; seed <= courses; seed += 1) {
    // The run with refusals takes the seeds after those of the first run, 301 to 600 by default,
    // so chat ids do not repeat between the runs. The reported number is that of the loop: 5 there
    // means seed 305.
    const [shown, held] = await live(seed + (refuses ? courses : 0), refuses);
    if (shown !== held) wrong.push(`${seed}: shown ${shown}, held ${held}`);
  }
  vi.useRealTimers();
  expect(wrong).toEqual([]);
});
