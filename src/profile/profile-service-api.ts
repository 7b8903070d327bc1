/** The public profile. It is stored by a separate service. */

import { SAVE_LIMIT_MS, saves } from '../core/api/save-over';
import { profileServiceClient } from '../core/api/service-client';
import { asRecord } from '../core/text/values';

/** The public profile of a person. */
export async function getProfileServiceUser(userId: string): Promise<Record<string, unknown>> {
  const record = asRecord((await profileServiceClient.get(`/get/user/${encodeURIComponent(userId)}`)).data);
  return record.user ? asRecord(record.user) : record;
}

/** Changes the name in links to the user. Fails with the service's reason when the name is taken. */
export async function changeProfileLogin(login: string): Promise<void> {
  await profileServiceClient.post('/edit/login', { login }, { timeout: SAVE_LIMIT_MS });
}

/**
 * Changes a part of the user's public profile, after the earlier changes of the same part. Fields without a value are left
 * out, and empty texts delete the stored ones.
 */
export async function postProfileForm(
  path: string,
  fields: Record<string, string | File | null | undefined>,
): Promise<Record<string, unknown>> {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) {
    if (value !== null && value !== undefined) form.append(name, value);
  }
  const hasFile = Object.values(fields).some((value) => value instanceof File);
  const timeout = hasFile ? null : SAVE_LIMIT_MS;
  const reply = await saves.take([path], () => profileServiceClient.post(path, form, { timeout }));
  return asRecord(reply.data);
}
