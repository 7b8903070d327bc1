import { errorStatus, isRefused } from '../../core/api/api-errors';
import { checkServerReachable } from '../../core/api/reachability';
import { pause } from '../../platform/browser/pause';

const MAX_TRIES = 5;
const PAUSE_MS = 2000;
const MAX_PAUSES = 150;

/**
 * Repeats a request that got no answer as soon as the service can be reached again. An export takes minutes. Meanwhile a
 * bad connection breaks several times, and the service may restart or ask for a pause.
 */
export async function outlastOutages<T>(load: () => Promise<T>): Promise<T> {
  for (let tries = 1; ; tries += 1) {
    try {
      return await load();
    } catch (error) {
      if (isRefused(error) || tries === MAX_TRIES) throw error;
      if (errorStatus(error) !== undefined) await pause(PAUSE_MS * tries);
      else if (!(await waitForService())) throw error;
    }
  }
}

async function waitForService(): Promise<boolean> {
  for (let pauses = 0; pauses < MAX_PAUSES; pauses += 1) {
    if (await checkServerReachable(true)) return true;
    await pause(PAUSE_MS);
  }
  return false;
}
