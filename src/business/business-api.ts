import { apiClient } from '../core/api/api-client';
import { SAVE_LIMIT_MS } from '../core/api/save-over';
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
  return readBusiness((await apiClient.get('/business/settings', { signal, timeout: SAVE_LIMIT_MS })).data);
}

/** Replaces all settings. Returns them as they were saved. */
export async function putBusinessSettings(settings: Record<string, unknown>): Promise<Record<string, unknown>> {
  return readBusiness((await apiClient.put('/business/settings', settings, { timeout: SAVE_LIMIT_MS })).data);
}

function readBusiness(data: unknown): Record<string, unknown> {
  const reply = asRecord(data);
  return reply.business ? asRecord(reply.business) : reply;
}
