/*
 * Answers one search field in two ways: input that looks like a phone number is compared with
 * complete numbers, anything else is ranked against names and handles. Both paths apply their
 * visibility rules before a result is built, and both use the builders of the search view.
 */
import { bots } from '../bots/bot-rows.ts';
import { isOpen } from './access.ts';
import { admits } from '../people/privacy.ts';
import { readText } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { botHit, chatHit, userHit } from './search-view.ts';

const MAX_HITS = 50;

/** Finds users, groups, channels and bots by name and handle, and users by their complete phone number. */
export function registerSearch(service: Service): void {
  service.route('GET /users/search', ({ user, query }) => {
    const q = readText(query.q, 200);
    if (!q) return { users: [] };
    // Digits, plus signs, spaces, brackets and hyphens alone mean a phone number, so "8 (900)
    // 000-00-00" goes to findByPhone and "Дом 7" to findByName.
    return { users: /^[\d+\s()-]+$/.test(q) ? findByPhone(service, user, q) : findByName(service, user, q) };
  });
}

/** The client opens the first result for a phone number, so the result must contain only its owner. */
function findByPhone(service: Service, viewer: UserRow, q: string) {
  // Both sides are normalised: "8 (900) 000-00-00" and "+7 900 000-00-00" both become 79000000000.
  const number = digitsOf(q);
  return [...service.users.values()]
    .filter((user) => user.phone && digitsOf(user.phone) === number && admits(service, user, 'phoneVisibility', viewer))
    .map((user) => userHit(service, viewer, user));
}

/** Russian numbers begin with 8 or +7. */
const digitsOf = (phone: string) => phone.replace(/\D/g, '').replace(/^8(?=\d{10}$)/, '7');

function findByName(service: Service, viewer: UserRow, q: string) {
  const wanted = plain(q.replace(/^@/, ''));
  // Views are stored as functions, so that after sorting only the hits that are kept get built.
  const hits: { rank: number; view: () => object }[] = [];
  const consider = (name: string, handle: string | undefined, view: () => object) => {
    const rank = rankOf(plain(name), handle ?? '', wanted);
    if (rank) hits.push({ rank, view });
  };
  for (const user of service.users.values()) {
    if (user.id !== viewer.id) consider(user.username, user.login, () => userHit(service, viewer, user));
  }
  for (const chat of service.chats.all()) {
    if (chat.type !== 'group' && chat.type !== 'channel') continue;
    // A closed chat can be found by its members, but not by others.
    if (!isOpen(chat) && !service.chats.member(chat.id, viewer.id)) continue;
    consider(chat.title ?? '', chat.login, () => chatHit(chat));
  }
  for (const bot of bots(service).values()) {
    if (bot.visibility === 'private' && bot.ownerId !== viewer.id && !botHit(service, viewer, bot).chatId) continue;
    consider(bot.name, bot.username, () => botHit(service, viewer, bot));
  }
  // Sorting is stable: within one rank, users stay before chats and chats before bots.
  return hits
    .sort((one, other) => other.rank - one.rank)
    .slice(0, MAX_HITS)
    .map(({ view }) => view());
}

/**
 * Makes "Ёлка" and "елка" equal.
 */
const plain = (text: string) => text.toLowerCase().replaceAll('ё', 'е').trim();

/** 0 means no match. The exact handle has the highest rank. */
function rankOf(name: string, handle: string, wanted: string): number {
  // The checks run from the strongest to the weakest, and the first match decides. For the name
  // "анна петрова", the text "анна" gives 4, "пет" gives 3 as the start of a later word, and
  // "тров" gives 1.
  if (handle === wanted) return 5;
  if (name.startsWith(wanted)) return 4;
  if (name.split(/[\s«»,.-]+/).some((word) => word.startsWith(wanted))) return 3;
  if (handle.startsWith(wanted)) return 2;
  return name.includes(wanted) || handle.includes(wanted) ? 1 : 0;
}
