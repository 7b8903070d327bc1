/*
 * Turns the shared story draft into published stories and writes the outcome back into that draft.
 * The files are uploaded first, then a single request posts one item for each of them; a draft
 * without files becomes one text story. This work is handed to createOnce together with a lookup
 * that recognises a story whose answer was lost. The media addresses noted before the request
 * connect the two.
 */
import { DIRECT_API } from '../../config';
import { ApiError, errorStatus, isUnanswered, messageOf } from '../../core/api/api-errors';
import { createOnce } from '../../core/api/create-once';
import { cleanupUploadedMedia } from '../../core/api/media-cleanup';
import type { Attachment } from '../../core/records/message';
import { uploadMedia } from '../../upload/upload-media';
import { storiesApi, type Story, type StoryAudience, type StoryItemDraft } from './stories-api';
import { patchStoryDraft, useStoryDraft } from './story-draft';
import { reloadStories, storiesOnScreen } from './use-stories';

interface NewStory {
  caption: string;
  files: readonly File[];
  audience: StoryAudience;
}

/** Publishes the user's draft. After a failure the draft stays as it was. */
export async function publishDraft(): Promise<void> {
  const { isPublishing, caption, files, audience } = useStoryDraft.getState();
  // The flag is set below before the first await, so a second call during publishing returns here.
  // So does a draft with no files and only spaces as its caption.
  if (isPublishing || (caption.trim() === '' && files.length === 0)) return;
  patchStoryDraft({ isPublishing: true, error: '' });
  try {
    await publishOnce({ caption, files, audience });
    patchStoryDraft({ isOpen: false, isPublishing: false, caption: '', files: [] });
    void reloadStories();
  } catch (error) {
    patchStoryDraft({ isPublishing: false, error: failureText(error) });
  }
}

/**
 * Publishes one story for each file, or a single story from text. Either all are published or none. `sentUrls` receives
 * the addresses of their media.
 */
async function publishStory({ caption, files, audience }: NewStory, sentUrls: string[] = []): Promise<void> {
  if (files.some((file) => !isPicture(file) && !isVideo(file))) {
    throw new Error('Для истории можно выбрать только фото и видео');
  }
  const text = caption.trim();
  if (files.length === 0) {
    return storiesApi.postStories([{ kind: 'text', caption: text, mediaUrl: null }], audience);
  }

  const uploads = await uploadMedia(files);
  try {
    // Uploads and files are paired by index below, so a missing upload could shift the pairs.
    // Because the error is thrown inside the try, the files that did arrive are cleaned up.
    if (uploads.length !== files.length) throw new Error('Не все файлы удалось загрузить');
    const items = uploads.map((upload, index) => itemFor(upload, files[index], text));
    // The caller's array is filled in place before the request, because a lost answer would skip
    // any later step.
    sentUrls.push(...items.map(({ mediaUrl }) => mediaUrl ?? ''));
    await storiesApi.postStories(items, audience);
  } catch (error) {
    // The stories may have been published all the same. Then their media have to stay.
    const mayBePublished = error instanceof ApiError && isUnanswered(error);
    if (!mayBePublished) void cleanupUploadedMedia(uploads);
    throw error;
  }
}

/** Publishes a story, unless an earlier attempt has published it and only the answer was lost. */
const publishOnce = (story: NewStory): Promise<boolean> =>
  createOnce({
    wish: ['story', story.caption, story.audience, story.files.map(({ name, size }) => [name, size])],
    known: { ids: storiesOnScreen().map(({ id }) => id), sentUrls: [] as string[] },
    find: async ({ ids, sentUrls }) => {
      // A text story has no address to compare, so an own story with the same trimmed caption
      // counts, unless its id was on screen before. For the caption " Hi ", a new own "Hi" matches
      // and an older listed one does not.
      const isPublished = ({ id, mine, caption, mediaUrl }: Story) =>
        mediaUrl ? sentUrls.includes(mediaUrl) : mine && caption === story.caption.trim() && !ids.includes(id);
      return (await storiesApi.getStories()).some(isPublished) || undefined;
    },
    create: async ({ sentUrls }) => {
      await publishStory(story, sentUrls);
      return true;
    },
  });

const failureText = (error: unknown): string =>
  errorStatus(error) === 401
    ? 'Сессия не подтверждена. Перезапустите приложение и войдите снова.'
    : messageOf(error, 'Не удалось опубликовать историю');

const isPicture = ({ type }: File) => type.startsWith('image/');
const isVideo = ({ type }: File) => type.startsWith('video/');

function itemFor({ kind, url }: Attachment, file: File | undefined, caption: string): StoryItemDraft {
  if (!url) throw new Error('Не удалось загрузить файл');
  const isFilm = kind === 'video' || (file !== undefined && isVideo(file));
  // A relative address such as /media/1.jpg is resolved against DIRECT_API, while an absolute one
  // keeps its own host.
  return { kind: isFilm ? 'video' : 'photo', caption, mediaUrl: new URL(url, DIRECT_API).href };
}
