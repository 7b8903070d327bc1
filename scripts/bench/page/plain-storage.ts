import { openIndexedDb } from '../../../src/platform/browser/indexed-db';

/** The name under which the rows of the chat list are stored. Messages are stored under the name of their chat. */
export const CHAT_LIST = 'chats';

const openRows = () => openIndexedDb('plain-page', 1, ['rows']);

const keyOf = (list: string, place: number) => `${list}:${String(place).padStart(5, '0')}`;

/** Stores each row as a separate record, like the app stores its chats and messages. */
export async function saveRows(list: string, rows: string[]): Promise<void> {
  const { store, done } = (await openRows()).transaction('rows', 'readwrite');
  await Promise.all([...rows.map((row, place) => store.put(row, keyOf(list, place))), done]);
}

export async function loadRows(list: string): Promise<string> {
  const range = IDBKeyRange.bound(`${list}:`, `${list}:\uFFFF`);
  return ((await (await openRows()).getAll('rows', range)) as string[]).join('');
}
