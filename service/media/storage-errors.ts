import { ApiError } from '../http/api-error.ts';

/** The client knows a full disk by this name and tries no further. */
export async function withSpace<T>(write: () => Promise<T>): Promise<T> {
  try {
    return await write();
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'ENOSPC' || code === 'EDQUOT') throw new ApiError(507, 'TEMP_STORAGE_FULL', 'TEMP_STORAGE_FULL');
    throw error;
  }
}
