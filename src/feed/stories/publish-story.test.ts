/*
 * Checks which failures of the story request make publishDraft clean up the uploaded photo. The
 * upload and the story service are replaced by mocks, while the draft store and the publishing
 * code run for real. Each case prepares a draft with one photo, lets the request fail and counts
 * the cleanup calls.
 */
import { expect, it, vi } from 'vitest';
import { ApiError, unansweredError } from '../../core/api/api-errors';
import { cleanupUploadedMedia } from '../../core/api/media-cleanup';
import { publishDraft } from './publish-story';
import { storiesApi } from './stories-api';
import { patchStoryDraft } from './story-draft';

vi.mock('../../core/api/media-cleanup');
vi.mock('../../upload/upload-media', () => ({ uploadMedia: async () => [{ kind: 'photo', url: '/media/1.jpg' }] }));
vi.mock('./stories-api', () => ({ storiesApi: { postStories: vi.fn(), getStories: async () => [] } }));
vi.mock('./use-stories', () => ({ reloadStories: async () => {}, storiesOnScreen: () => [] }));

it.each([
  ['no answer', unansweredError('ERR_TIMEOUT'), true],
  ['a gateway that has lost the answer', new ApiError('', 502), true],
  ['a refusal', new ApiError('', 422), false],
])('after %s, the photo of a story that may be published stays: %s', async (failure, error, stays) => {
  vi.mocked(cleanupUploadedMedia).mockReset();
  vi.mocked(storiesApi.postStories).mockRejectedValueOnce(error);
  patchStoryDraft({ caption: failure, files: [new File(['.'], 'a.jpg', { type: 'image/jpeg' })] });
  // publishDraft puts the failure into the draft instead of throwing it, so the check below is
  // reached.
  await publishDraft();
  expect(cleanupUploadedMedia).toHaveBeenCalledTimes(stays ? 0 : 1);
});
