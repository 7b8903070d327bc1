/*
 * Publishes stories that last 24 hours and shows them to the people allowed to see them. Reading,
 * viewing and deleting all check expiry and visibility first, so a story vanishes on time even if
 * the timer has not yet removed its row. Manual deletion and the timer both end in dropStories,
 * which removes the rows and then passes on their media.
 */
import { findChatBetween } from '../chats/create-chat.ts';
import { every } from '../every.ts';
import { badRequest, forbidden, notFound } from '../http/api-error.ts';
import { isRecord, readId, readText } from '../http/read.ts';
import { dropUnusedMedia, findMedia, type MediaRow, mediaUrl } from '../media/media-store.ts';
import { isBlockedBetween } from '../people/blocks.ts';
import { areFriends } from '../people/friendships.ts';
import { personFor } from '../people/user-view.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';

const LIFETIME_MS = 24 * 3600_000;
const MAX_ITEMS = 10;
const MAX_CAPTION = 1500;

export interface StoryRow {
  id: number;
  userId: number;
  kind: 'photo' | 'video' | 'text';
  caption: string;
  /**
   * Null for text stories, which have no file.
   */
  mediaUrl: string | null;
  /** For confirmed friends, or for everybody who has a private chat with the author. */
  visibility: 'friends' | 'public';
  /**
   * Ids of users who have viewed the story, each at most once.
   */
  seenBy: number[];
  createdAt: string;
  expiresAt: string;
}

export const stories = (service: Service) => service.state.table<number, StoryRow>('stories');

/**
 * The caller may supply seenBy, expiresAt or createdAt, but the id is always a new one.
 */
export function addStory(
  service: Service,
  story: Pick<StoryRow, 'userId' | 'kind' | 'caption' | 'mediaUrl' | 'visibility'> & Partial<StoryRow>,
): StoryRow {
  const createdAt = story.createdAt ?? new Date().toISOString();
  const expiresAt = new Date(Date.parse(createdAt) + LIFETIME_MS).toISOString();
  // The order of the spread matters: seenBy and expiresAt are defaults that the given story can
  // override, while createdAt and id come last and win over it.
  const row = { seenBy: [], expiresAt, ...story, createdAt, id: service.state.nextId('story') };
  stories(service).set(row.id, row);
  return row;
}

/** Stories that are visible for a day. */
export function registerStories(service: Service): void {
  // A missing, expired or forbidden story gives the same answer, so the caller cannot tell which
  // it was.
  const requireStory = (user: UserRow, id: unknown): StoryRow => {
    const story = stories(service).get(readId(id) ?? 0);
    if (!story || isOver(story) || !maySee(service, user, story)) throw notFound('Эта история уже исчезла');
    return story;
  };

  service.route('GET /stories', ({ user }) => ({
    stories: [...stories(service).values()]
      .filter((story) => !isOver(story) && maySee(service, user, story))
      .sort((one, other) => other.createdAt.localeCompare(one.createdAt) || other.id - one.id)
      .map((story) => storyFor(service, user, story)),
  }));

  service.route('POST /stories', ({ user, body }) => {
    const items = Array.isArray(body.items) ? body.items : [];
    if (items.length === 0 || items.length > MAX_ITEMS) throw badRequest('В публикации от 1 до 10 историй');
    // Only the exact word "public" opens a story to chat partners. Other values fall back to
    // friends.
    const visibility = body.visibility === 'public' ? 'public' : 'friends';
    // If one item is invalid, none is published.
    const drafts = items.map((item) => readItem(service, user, item));
    for (const draft of drafts) addStory(service, { ...draft, userId: user.id, visibility });
    return {};
  });

  service.route('POST /stories/:storyId/view', ({ user, params }) => {
    const story = requireStory(user, params.storyId);
    // Viewing twice must not add the user twice.
    if (!story.seenBy.includes(user.id)) story.seenBy.push(user.id);
    return {};
  });

  service.route('DELETE /stories/:storyId', async ({ user, params }) => {
    // A story the user may not see ends here as not found. The forbidden error below is for
    // visible stories of other people.
    const story = requireStory(user, params.storyId);
    if (story.userId !== user.id) throw forbidden('Это история другого человека');
    await dropStories(service, [story]);
    return {};
  });

  // Runs over the expired rows once a minute. Readers do not depend on it, because they test
  // isOver themselves.
  every(service, 60_000, () => void dropStories(service, [...stories(service).values()].filter(isOver)));
}

const isOver = ({ expiresAt }: StoryRow) => Date.parse(expiresAt) <= Date.now();

/**
 * The order of the checks matters. Authors see their own stories, then a block in the pair
 * overrules both kinds of visibility. A public story needs a private chat with at least one
 * message in it, so an empty chat is not enough.
 */
function maySee(service: Service, viewer: UserRow, { userId, visibility }: StoryRow): boolean {
  if (userId === viewer.id) return true;
  if (isBlockedBetween(service, viewer.id, userId)) return false;
  if (visibility === 'friends') return areFriends(service, viewer.id, userId);
  const chat = findChatBetween(service, 'private', viewer.id, userId);
  return chat !== undefined && service.chats.history(chat.id).length > 0;
}

/**
 * Takes seenBy and visibility out of the rest, so the viewer learns neither who else has seen the
 * story nor whom it is for.
 */
function storyFor(service: Service, viewer: UserRow, { userId, seenBy, visibility: _visibility, ...story }: StoryRow) {
  const author = service.users.get(userId);
  // If the author's row is gone, the story is still returned, with no name and a null avatar.
  const person = author && personFor(service, viewer, author);
  return {
    ...story,
    id: String(story.id),
    // The user's own stories count as seen.
    seen: userId === viewer.id || seenBy.includes(viewer.id),
    mine: userId === viewer.id,
    author: { id: String(userId), name: author?.username, avatar: person?.avatar ?? null },
  };
}

function readItem(service: Service, user: UserRow, item: unknown): Pick<StoryRow, 'kind' | 'caption' | 'mediaUrl'> {
  if (!isRecord(item)) throw badRequest('Неверная история');
  // Array.from splits by code points, so the cut never halves an emoji stored as two code units. A
  // caption that is too long is shortened, not refused.
  const caption = Array.from(readText(item.caption)).slice(0, MAX_CAPTION).join('');
  if (item.kind === 'text') {
    if (!caption) throw badRequest('Напишите что-нибудь');
    return { kind: 'text', caption, mediaUrl: null };
  }
  const file = findMedia(service, readText(item.mediaUrl));
  const kind = file && kindOf(file);
  // The file must exist, be an image or a video, and belong to the user. One message covers the
  // three cases.
  if (!file || !kind || file.ownerId !== user.id) throw badRequest('Для истории нужно своё фото или видео');
  // The address is built from the file that was found, not copied from the request.
  return { kind, caption, mediaUrl: mediaUrl(file) };
}

/**
 * "image/png" gives photo and "video/mp4" gives video. "audio/ogg" gives undefined, which readItem
 * refuses.
 */
function kindOf({ mime }: MediaRow): 'photo' | 'video' | undefined {
  if (mime.startsWith('image/')) return 'photo';
  return mime.startsWith('video/') ? 'video' : undefined;
}

async function dropStories(service: Service, rows: StoryRow[]): Promise<void> {
  if (rows.length === 0) return;
  // The rows go before the first await, so the stories are out of the lists while the media is
  // still being handled.
  for (const { id } of rows) stories(service).delete(id);
  await dropUnusedMedia(
    service,
    rows.map((row) => findMedia(service, row.mediaUrl ?? '')),
  );
}
