import { useUpload } from '../../upload/upload-store';

/** The unfinished upload of a file. It may also be waiting, paused or failed. */
export function useRunningUpload(uploadId: string | undefined) {
  const upload = useUpload(uploadId);
  return upload && upload.status !== 'sent' && upload.status !== 'cancelled' ? upload : undefined;
}
