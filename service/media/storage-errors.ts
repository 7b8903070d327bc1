import { ApiError } from '../http/api-error.ts';

/** The client recognises a full disk by this error code, and does not try again. */
export async function withSpace<T>(write: () => Promise<T>): Promise<T> {
  try {
    return await write();
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'ENOSPC' || code === 'EDQUOT') throw new ApiError(507, 'TEMP_STORAGE_FULL', 'TEMP_STORAGE_FULL');
    throw error;
  }
}
