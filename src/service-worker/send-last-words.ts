import { isRecent } from '../core/is-recent';
import { asRecord, recordsOf, toText } from '../core/text/values';
import { joinLastWords, type LastWords, rememberArrival } from '../notes/saving/last-words';

const NOTES = '/api/products/notes';
/** The next page may write in the note meanwhile. An answer that took longer could undo that. */
const FRESH_FOR_MS = 700;

/** Sends what was typed in a note before its page closed. If this fails, the next page sends it. */
export async function sendLastWords(words: LastWords): Promise<void> {
  const note = await findNote(words.serverId);
  const [title, body] = [toText(note?.title) ?? '', toText(note?.body) ?? ''];
  // Only a page can read the encrypted notes of older versions.
  if (!note || [title, body].some((text) => text.startsWith('enc:'))) return;
  const changes = joinLastWords(words, { title, body });
  if (Object.keys(changes).length > 0) await ask('PATCH', `/${encodeURIComponent(words.serverId)}`, changes);
  await rememberArrival(words);
}

/**
 * The service tells notes only by pages. If another user has signed in meanwhile, the note is on none of them. A slow
 * answer does not count.
 */
async function findNote(serverId: string): Promise<Record<string, unknown> | undefined> {
  let cursor = '';
  do {
    const askedAt = Date.now();
    const page = await ask('GET', `?limit=40${cursor && `&cursor=${encodeURIComponent(cursor)}`}`);
    const note = recordsOf(page.notes).find(({ id }) => toText(id) === serverId);
    if (note) return isRecent(askedAt, FRESH_FOR_MS) ? note : undefined;
    cursor = toText(page.nextCursor) ?? '';
  } while (cursor);
  return undefined;
}

async function ask(method: string, path: string, data?: object): Promise<Record<string, unknown>> {
  const headers = { 'Content-Type': 'application/json' };
  const reply = await fetch(NOTES + path, { method, headers, credentials: 'include', body: JSON.stringify(data) });
  if (!reply.ok) throw new Error(`HTTP ${reply.status}`);
  const answer = asRecord(await reply.json());
  return asRecord(answer.data ?? answer);
}
