import { apiClient } from '../core/api/api-client';
import { asRecord } from '../core/text/values';

/** Reports an opening of the app. Resolves with false until the user has answered where they heard of the app. */
export async function reportOpening(openId: string): Promise<boolean> {
  return Boolean(asRecord((await apiClient.post('/onboarding/open', { openId })).data).source);
}

export async function saveSource(source: string, detail: string): Promise<void> {
  await apiClient.post('/onboarding/source', { source, detail });
}
