import { useUpload } from '../../upload/upload-store';

/** The upload of a file, as long as it is not done: also one that waits, has failed or stands still. */
export function useRunningUpload(uploadId: string | undefined) {
  const upload = useUpload(uploadId);
  return upload && upload.status !== 'sent' && upload.status !== 'cancelled' ? upload : undefined;
}
