/**
 * The data that pages have sent to the worker. They are stored, because the browser may end the worker at any time. If
 * the storage fails, pushes still work, but the worker knows no user and no open chat.
 */

import { isRecent } from '../core/is-recent';
import { isRecord, toText } from '../core/text/values';
import { STATE_CACHE } from '../notifications/push-content/worker-protocol';

const USER_PATH = '/__talchat_current_user_id__';
const CHATS_PATH = '/__talchat_active_chat__';
/** Pages repeat every 15 s that a chat is open. */
const ACTIVE_CHAT_TTL_MS = 120_000;

/** A chat that is open in a window. */
interface ActiveChatRecord {
  chatId: string;
  userId: string;
  /** The id of the window. Empty if the browser did not provide it. */
  clientId: string;
  at: number;
}

export const getCurrentUserId = async (): Promise<string> => (await read(USER_PATH)) ?? '';

export const setCurrentUserId = (userId: string): Promise<void> => write(USER_PATH, userId);

export async function getActiveChatStates(): Promise<ActiveChatRecord[]> {
  return Object.values(await changeActiveChats(() => {}));
}

/** Stores which chat a window shows. Without a chat, removes the window's record. */
export async function setActiveChatState(
  { chatId, userId, active }: { chatId: string; userId: string; active: boolean },
  clientId: string,
): Promise<void> {
  const key = clientId || `${userId || 'user'}:${chatId || 'none'}`;
  await changeActiveChats((records) => {
    if (active && chatId) records[key] = { chatId, userId, clientId, at: Date.now() };
    else delete records[key];
  });
}

type Records = Record<string, ActiveChatRecord>;

let lastChange: Promise<unknown> = Promise.resolve();

/** Runs one change after the other, so that two windows do not overwrite each other's record. */
function changeActiveChats(change: (records: Records) => void): Promise<Records> {
  const next = lastChange.then(async () => {
    const records = readRecords(await read(CHATS_PATH));
    change(records);
    await write(CHATS_PATH, Object.keys(records).length > 0 ? JSON.stringify(records) : '');
    return records;
  });
  lastChange = next;
  return next;
}

function readRecords(text: string | null): Records {
  let stored: unknown;
  try {
    stored = JSON.parse(text ?? '{}');
  } catch {
    return {};
  }
  const entries = Object.entries(isRecord(stored) ? stored : {}).map(
    ([key, value]) => [key, readRecord(value)] as const,
  );
  return Object.fromEntries(entries.filter((entry): entry is [string, ActiveChatRecord] => entry[1] !== null));
}

function readRecord(value: unknown): ActiveChatRecord | null {
  if (!isRecord(value)) return null;
  const [chatId, at] = [toText(value.chatId) ?? '', Number(value.at)];
  if (!chatId || !isRecent(at, ACTIVE_CHAT_TTL_MS)) return null;
  return { chatId, at, userId: toText(value.userId) ?? '', clientId: toText(value.clientId) ?? '' };
}

async function read(path: string): Promise<string | null> {
  try {
    const entry = await (await caches.open(STATE_CACHE)).match(path);
    return entry ? await entry.text() : null;
  } catch {
    return null;
  }
}

async function write(path: string, text: string): Promise<void> {
  try {
    const cache = await caches.open(STATE_CACHE);
    if (text) await cache.put(path, new Response(text));
    else await cache.delete(path);
  } catch {
    // A failed storage must not stop a push.
  }
}
