import { openIndexedDb } from '../../../src/platform/indexed-db';

/** Where the plain page finds the rows of the chat list; each chat's messages stand under its name. */
export const CHAT_LIST = 'chats';

const openRows = () => openIndexedDb('plain-page', 1, ['rows']);

const keyOf = (list: string, place: number) => `${list}:${String(place).padStart(5, '0')}`;

/** Keeps rows as they are drawn, one record each, as the app keeps its chats and messages. */
export async function saveRows(list: string, rows: string[]): Promise<void> {
  const { store, done } = (await openRows()).transaction('rows', 'readwrite');
  await Promise.all([...rows.map((row, place) => store.put(row, keyOf(list, place))), done]);
}

export async function loadRows(list: string): Promise<string> {
  const range = IDBKeyRange.bound(`${list}:`, `${list}:\uFFFF`);
  return ((await (await openRows()).getAll('rows', range)) as string[]).join('');
}
