/** Changing the public profile, which a service of its own keeps. */

import { profileServiceClient } from '../core/api/service-client';

/** The name in links to the user; fails with the service's reason when it is taken. */
export async function changeProfileLogin(login: string): Promise<void> {
  await profileServiceClient.post('/edit/login', { login });
}
