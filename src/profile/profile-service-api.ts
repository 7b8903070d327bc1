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

/** Changes a part of the own public profile; fields without a value are left out, empty texts clear. */
export async function postProfileForm(
  path: string,
  fields: Record<string, string | File | null | undefined>,
): Promise<Record<string, unknown>> {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) {
    if (value !== null && value !== undefined) form.append(name, value);
  }
  return asRecord((await profileServiceClient.post(path, form)).data);
}
