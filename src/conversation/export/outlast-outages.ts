import { errorStatus } from '../../core/api/api-errors';
import { checkServerReachable } from '../../core/api/reachability';

const MAX_TRIES = 5;
const PAUSE_MS = 2000;
const MAX_PAUSES = 150;

/**
 * Repeats a request that got no answer as soon as the service can be reached again. An export takes minutes, and a bad
 * connection breaks several times in between.
 */
export async function outlastOutages<T>(load: () => Promise<T>): Promise<T> {
  for (let tries = 1; ; tries += 1) {
    try {
      return await load();
    } catch (error) {
      if (errorStatus(error) !== undefined || tries === MAX_TRIES || !(await waitForService())) throw error;
    }
  }
}

async function waitForService(): Promise<boolean> {
  for (let pauses = 0; pauses < MAX_PAUSES; pauses += 1) {
    if (await checkServerReachable(true)) return true;
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
  }
  return false;
}
