import { apiClient } from '../core/api/api-client';
import { required } from '../core/api/reply-body';
import { READ_LATEST, SAVE_LIMIT_MS } from '../core/api/save-over';
import type { Attachment } from '../core/records/message';
import { asRecord } from '../core/text/values';

/** A quick reply in the format of the service. The shortcut can begin with a slash. */
export interface StoredQuickReply {
  id?: string | number;
  shortcut?: string;
  text?: string;
  attachments?: Attachment[];
}

/** The business settings for chats: `quickReplies`, and the other settings of the business page. */
export async function getBusinessSettings(signal?: AbortSignal): Promise<Record<string, unknown>> {
  const { data } = await apiClient.get('/business/settings', { ...READ_LATEST, signal });
  return required(readBusiness(data));
}

/** Replaces all settings. Returns them as they were saved. */
export async function putBusinessSettings(settings: Record<string, unknown>): Promise<Record<string, unknown>> {
  const { data } = await apiClient.put('/business/settings', settings, { timeout: SAVE_LIMIT_MS });
  return readBusiness(data) ?? settings;
}

const FIELDS = ['profile', 'greeting', 'away', 'quickReplies'];

function readBusiness(data: unknown): Record<string, unknown> | undefined {
  const reply = asRecord(data);
  if ('business' in reply) return asRecord(reply.business);
  return FIELDS.some((field) => field in reply) ? reply : undefined;
}
