/** The public profile, which a service of its own keeps. */

import { profileServiceClient } from '../core/api/service-client';
import { asRecord } from '../core/text/values';

/** What a person shows on their public page. */
export async function getProfileServiceUser(userId: string): Promise<Record<string, unknown>> {
  return asRecord((await profileServiceClient.get(`/get/user/${encodeURIComponent(userId)}`)).data);
}

/** The name in links to the user; fails with the service's reason when it is taken. */
export async function changeProfileLogin(login: string): Promise<void> {
  await profileServiceClient.post('/edit/login', { login });
}
