import { apiClient } from '../../core/api/api-client';
import { asRecord, recordsOf, toText } from '../../core/text/values';
import { readShownName } from '../../core/text/shown-name';
import { pause } from '../../platform/browser/pause';

type StoryKind = 'photo' | 'video' | 'text';

export interface Story {
  id: string;
  kind: StoryKind;
  /** The whole text, when the story has no media. */
  caption: string;
  mediaUrl: string | null;
  createdAt: string;
  expiresAt: string;
  seen: boolean;
  /** Whether the story belongs to the signed-in user. */
  mine: boolean;
  author: StoryAuthor;
}

export interface StoryAuthor {
  id: string;
  name: string;
  avatar: string | null;
}

export type StoryItemDraft = Pick<Story, 'kind' | 'caption' | 'mediaUrl'>;

/** "friends" are confirmed friends. "public" means everybody with whom the user has a private chat. */
export type StoryAudience = 'friends' | 'public';

const VIEW_RETRY_DELAYS_MS = [400, 800];

const storyPath = (id: string) => `/stories/${encodeURIComponent(id)}`;

export const storiesApi = {
  async getStories(signal?: AbortSignal): Promise<Story[]> {
    const { data } = await apiClient.get('/stories', { signal });
    return readStories(asRecord(data).stories);
  },

  async postStories(items: readonly StoryItemDraft[], visibility: StoryAudience): Promise<void> {
    await apiClient.post('/stories', { items, visibility });
  },

  /** Tells the author that the story was seen. A failure is not reported. */
  async markStoryViewed(id: string): Promise<void> {
    for (const delay of [...VIEW_RETRY_DELAYS_MS, null]) {
      try {
        await apiClient.post(`${storyPath(id)}/view`);
        return;
      } catch {
        if (delay === null) return; // This device still remembers that the story was seen.
        await pause(delay);
      }
    }
  },

  async deleteStory(id: string): Promise<void> {
    await apiClient.delete(storyPath(id));
  },
};

export const readStories = (value: unknown): Story[] => recordsOf(value).map(readStory);

function readStory(record: Record<string, unknown>): Story {
  const author = asRecord(record.author);
  const mediaUrl = toText(record.mediaUrl) || null;
  return {
    id: toText(record.id) ?? '',
    kind: readKind(record.kind, mediaUrl),
    caption: toText(record.caption) ?? '',
    mediaUrl,
    createdAt: toText(record.createdAt) ?? '',
    expiresAt: toText(record.expiresAt) ?? '',
    seen: record.seen === true,
    mine: record.mine === true,
    author: {
      id: toText(author.id) ?? '',
      name: readShownName(author.name) ?? '',
      avatar: toText(author.avatar) || null,
    },
  };
}

function readKind(kind: unknown, mediaUrl: string | null): StoryKind {
  if (!mediaUrl || kind === 'text') return 'text';
  return kind === 'video' ? 'video' : 'photo';
}
