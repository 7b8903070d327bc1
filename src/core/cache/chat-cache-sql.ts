/** The cache of chats and messages in the database of the phone shell. Every row is encrypted. */

import { openSqlDatabase, type SqlDatabase, type SqlStatement } from '../../platform/phone/sql-database';
import type { Chat } from '../records/chat';
import type { Message } from '../records/message';
import { withoutMessages } from '../stores/chat-merge';
import { SavedChatList } from './cached-chat';
import { sealRow, unsealRow } from './sealed-rows';
import { createTaskQueue } from './task-queue';

/**
 * These run at each opening, so every statement has to do nothing when its table or index is
 * already there. A chat's id begins with its account, and ord is its place in the list. Message
 * rows name no account and no place: whoever reads them has to sort.
 */
const TABLES = [
  'CREATE TABLE IF NOT EXISTS chats (id TEXT PRIMARY KEY, ord INTEGER NOT NULL, data TEXT NOT NULL)',
  `CREATE TABLE IF NOT EXISTS messages
    (key TEXT PRIMARY KEY, chat_id TEXT NOT NULL, msg_id TEXT NOT NULL, data TEXT NOT NULL)`,
  'CREATE INDEX IF NOT EXISTS idx_messages_chat ON messages (chat_id)',
];

/**
 * Shared by all tasks, so that the tables are set up once. It stays undefined until the first task
 * needs it.
 */
let database: Promise<SqlDatabase> | undefined;

async function openDatabase(): Promise<SqlDatabase> {
  const db = await openSqlDatabase('talchat');
  await db.transaction(TABLES.map((sql) => ({ sql })));
  return db;
}

/**
 * Without this, one failed opening would be kept as a rejected promise, and every later task would
 * fail with it. The task that met the error still fails.
 */
function tryAgainNextTime(error: unknown): never {
  database = undefined;
  throw error;
}

const queue = createTaskQueue();

/** Runs one task after the other. Otherwise a slow save could end after a later clearing and undo it. */
function inOrder<T>(task: (db: SqlDatabase) => Promise<T>): Promise<T> {
  return queue(async () => {
    database ??= openDatabase().catch(tryAgainNextTime);
    return task(await database);
  });
}

/**
 * A half-open range, so that the primary key finds the rows. For account 1 it runs from
 * "account:1:" up to "account:1;". The row "account:12:5" stays outside, because "2" sorts before
 * the colon.
 */
const OF_ACCOUNT = 'id >= ? AND id < ?';
const prefixOf = (account: string): string => `account:${account}:`;
/** All ids of the account: they begin with "account:<id>:", and the semicolon comes after the colon. */
const rangeOf = (account: string): string[] => [prefixOf(account), `account:${account};`];

/**
 * What the chats table is known to hold, for one account at a time. Null means unknown, and the
 * next save then replaces all rows of its account. Only queued tasks touch it, so no two saves
 * compare with the same state.
 */
let savedList: SavedChatList | null = null;

export function sqlSaveChats(chats: readonly Chat[], account = 'legacy'): Promise<void> {
  return inOrder(async (db) => {
    const isKnown = savedList?.account === account;
    const known = isKnown && savedList ? savedList : new SavedChatList(account);
    // Forgotten until the transaction has succeeded. If encrypting or writing fails, the next save
    // starts from nothing instead of trusting a list that was never stored.
    savedList = null;

    const rowId = (chatId: string) => prefixOf(account) + chatId;
    const { changed, moved, removedIds } = known.compare(chats);
    const written = changed.map(async ({ chat, order }): Promise<SqlStatement> => ({
      sql: 'INSERT OR REPLACE INTO chats (id, ord, data) VALUES (?, ?, ?)',
      values: [rowId(chat.id), order, await sealRow(withoutMessages(chat))],
    }));
    // The arguments are awaited first, so all rows are encrypted before the transaction begins.
    // The deletion of the whole account has to stand before the inserts, or it would remove what
    // they wrote.
    await db.transaction([
      ...(isKnown ? [] : [{ sql: `DELETE FROM chats WHERE ${OF_ACCOUNT}`, values: rangeOf(account) }]),
      ...removedIds.map((id) => ({ sql: 'DELETE FROM chats WHERE id = ?', values: [rowId(id)] })),
      ...moved.map(({ chat, order }) => ({
        sql: 'UPDATE chats SET ord = ? WHERE id = ?',
        values: [order, rowId(chat.id)],
      })),
      ...(await Promise.all(written)),
    ]);
    savedList = new SavedChatList(account, chats);
  });
}

export async function sqlLoadChats(account: string): Promise<Chat[]> {
  const { records, hasLegacy } = await inOrder(async (db) => {
    const sql = `SELECT data FROM chats WHERE ${OF_ACCOUNT} ORDER BY ord`;
    return unsealRows<Chat>(await db.query(sql, rangeOf(account)));
  });
  // An empty result is not saved: when no row could be read, that could delete them all.
  if (hasLegacy && records.length > 0) saveAgain(sqlSaveChats(records, account));
  return records;
}

export function sqlLoadChatsById(account: string, ids: readonly string[]): Promise<Chat[]> {
  return inOrder(async (db) => {
    // One placeholder for each id, so three ids give "?,?,?". Ids without a row are simply absent
    // from the result.
    const sql = `SELECT data FROM chats WHERE id IN (${ids.map(() => '?').join()})`;
    const { records } = await unsealRows<Chat>(
      await db.query(
        sql,
        ids.map((id) => prefixOf(account) + id),
      ),
    );
    return records;
  });
}

export function sqlClearChats(account: string): Promise<void> {
  return inOrder(async (db) => {
    // Also forgotten when another account is cleared. That costs the next save a full rewrite, but
    // no wrong comparison.
    savedList = null;
    await db.run(`DELETE FROM chats WHERE ${OF_ACCOUNT}`, rangeOf(account));
  });
}

export function sqlSaveMessages(chatId: string, messages: readonly Message[]): Promise<void> {
  return inOrder(async (db) => {
    const rows = messages.map(async (message): Promise<SqlStatement> => ({
      sql: 'INSERT OR REPLACE INTO messages (key, chat_id, msg_id, data) VALUES (?, ?, ?, ?)',
      values: [`${chatId}:${message.id}`, chatId, message.id, await sealRow(message)],
    }));
    // Deleting and inserting belong together: after a failure, the chat keeps its former rows.
    await db.transaction([
      { sql: 'DELETE FROM messages WHERE chat_id = ?', values: [chatId] },
      ...(await Promise.all(rows)),
    ]);
  });
}

export async function sqlLoadMessages(chatId: string): Promise<Message[]> {
  const { records, hasLegacy } = await inOrder(async (db) =>
    unsealRows<Message>(await db.query('SELECT data FROM messages WHERE chat_id = ?', [chatId])),
  );
  // Pending messages are returned to the caller, but a rewrite drops them from the table, as it
  // does with rows that could not be read.
  const delivered = records.filter(({ pending }) => !pending);
  if (hasLegacy && delivered.length > 0) saveAgain(sqlSaveMessages(chatId, delivered));
  return records;
}

export const sqlClearMessages = (chatId: string): Promise<void> =>
  inOrder((db) => db.run('DELETE FROM messages WHERE chat_id = ?', [chatId]));

export const sqlClearAllMessages = (): Promise<void> => inOrder((db) => db.run('DELETE FROM messages'));

/**
 * The records keep the order of the rows, which the list sorted by ord relies on. Unreadable rows
 * are left out.
 */
async function unsealRows<T>(rows: { data: string }[]): Promise<{ records: T[]; hasLegacy: boolean }> {
  const unsealed = await Promise.all(rows.map(({ data }) => unsealRow<T>(data)));
  return {
    records: unsealed.flatMap(({ record }) => (record === null ? [] : [record])),
    hasLegacy: unsealed.some(({ isLegacy }) => isLegacy),
  };
}

/** Encrypts the unencrypted rows of older versions. The reader does not wait for that. */
function saveAgain(saving: Promise<void>): void {
  saving.catch((error: unknown) => console.warn('[cache] old rows stay as they are', error));
}
