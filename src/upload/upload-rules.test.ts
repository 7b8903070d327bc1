/*
 * Checks the rules that uploads share, without a network or a store. The tests pass made-up
 * errors, sizes and answers straight to the functions that choose a fallback, allow a retry, limit
 * a selection, read an answer or report progress. Each test stands alone.
 */
import { expect, test, vi } from 'vitest';
import { ApiError } from '../core/api/api-errors';
import {
  cancelledError,
  isDirectUploadFallbackEligible,
  isRetryableUploadError,
  isRetryableUploadStatus,
  uploadFailureMessage,
  UploadInterruptedError,
} from './upload-errors';
import { UPLOAD_TOTAL_SIZE_LIMIT, validateUploadFiles } from './upload-limits';
import { reportApiUploadProgress } from './upload-reports';
import { extractUploadedAttachments } from './uploaded-attachments';

/**
 * Without a status this is the TypeError of a request that got no answer.
 */
const failure = (status: number | undefined, uploadStage: string) =>
  Object.assign(status ? new ApiError('Сбой', status) : new TypeError('Failed to fetch'), { uploadStage });

// The stage counts as much as the status: a lost connection allows the fallback in "upload" but
// not in "parts", and 503 allows it in "complete" but not in "processing". Cancelled and
// interrupted uploads stay excluded even in "upload".
test.each([
  [failure(404, 'init'), true],
  [failure(503, 'complete'), true],
  [failure(undefined, 'upload'), true],
  [failure(403, 'upload'), true],
  [failure(429, 'upload'), false],
  [failure(401, 'init'), false],
  [failure(500, 'init'), false],
  [failure(undefined, 'parts'), false],
  [failure(503, 'processing'), false],
  [Object.assign(cancelledError(), { uploadStage: 'upload' }), false],
  [Object.assign(new UploadInterruptedError(), { uploadStage: 'upload' }), false],
])('after %s the file can be sent through the service: %s', (error, isEligible) => {
  expect(isDirectUploadFallbackEligible(error)).toBe(isEligible);
});

test('the error of a refused form says why, and whether another attempt makes sense', () => {
  expect(uploadFailureMessage('xhr', 413)).toContain('превышен лимит размера');
  // Only the first 180 characters of a long answer reach the message.
  expect(uploadFailureMessage('xhr', 502, 'x'.repeat(1000))).toBe(
    `Загрузка оборвалась через xhr: HTTP 502: ${'x'.repeat(180)}`,
  );
  expect(uploadFailureMessage('webfetch')).toBe('Загрузка оборвалась через webfetch');
  expect(uploadFailureMessage('xhr', 500, 'write ENOSPC')).toContain('недостаточно места');
  // 507 is not retried although it is a 5xx status like 500.
  expect([408, 413, 429, 500, 507].map(isRetryableUploadStatus)).toEqual([true, false, true, true, false]);
  const refusals = [new ApiError('Файл велик', 413), new ApiError('Занято', 503), new TypeError('Failed to fetch')];
  expect(refusals.map(isRetryableUploadError)).toEqual([false, true, true]);
});

test('limits the number and size of files that are sent together', () => {
  const files = (count: number, size: number) => Array.from({ length: count }, () => ({ size }));
  // Exactly 200 files with exactly the full size still pass, so both limits are inclusive.
  expect(validateUploadFiles([...files(199, 0), { size: UPLOAD_TOTAL_SIZE_LIMIT }])).toBeNull();
  // Each file is 15 GB / 200 = 76.8 MB, so the 201st breaks both limits at once, and one message
  // must name both.
  expect(validateUploadFiles(files(201, UPLOAD_TOTAL_SIZE_LIMIT / 200))).toBe(
    [
      'Не удалось прикрепить файлы:',
      '',
      '• Слишком много файлов: выбрано 201, можно отправить не больше 200 за раз. Уберите хотя бы 1.',
      '• Превышен общий размер: 15,1 ГБ из допустимых 15 ГБ (лишних 76,8 МБ).',
    ].join('\n'),
  );
});

test('stored files are found in every format of the answer', () => {
  const file = { mediaUrl: '/m/1', attachment_id: 7, file_size: '1024', name: 'Май.pdf'.normalize('NFD') };
  const sizes = { size: 1024, sizeBytes: 1024 };
  const found = [{ url: '/m/1', kind: 'file', id: '7', attachmentId: '7', name: 'Май.pdf', ...sizes }];
  const loop: Record<string, unknown> = { body: { attachments: [file] } };
  // The answer contains itself, so the search must end despite the cycle and still find the file
  // under `body`.
  loop.data = loop;
  const answers = [{ data: { attachments: [file] } }, { attachment: file }, JSON.stringify([file]), loop];
  for (const answer of [...answers, { responseBody: JSON.stringify({ attachments: [file] }) }]) {
    expect(extractUploadedAttachments(answer)).toMatchObject(found);
  }
  // An entry with an id but no address is left out.
  expect(extractUploadedAttachments({ attachments: [{ id: 1 }] })).toEqual([]);
});

test('a form is not finished before the service has answered', () => {
  const onProgress = vi.fn();
  reportApiUploadProgress(onProgress, 500, 1000);
  // All bytes are sent, but 100 percent is held at 99 until the answer arrives.
  reportApiUploadProgress(onProgress, 1000, 1000);
  expect(onProgress.mock.calls).toMatchObject([
    [50, { phase: 'uploading' }],
    [99, { phase: 'processing', loadedBytes: 1000 }],
  ]);
});
