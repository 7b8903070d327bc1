import { apiClient } from '../core/api/api-client';
import type { Attachment } from '../core/records/message';
import { asRecord } from '../core/text/values';

/** As the service stores it; the shortcut may carry its slash. */
export interface StoredQuickReply {
  id?: string | number;
  shortcut?: string;
  text?: string;
  attachments?: Attachment[];
}

/** What a business has set for its chats: `quickReplies` and, for the business page, the rest. */
export async function getBusinessSettings(signal?: AbortSignal): Promise<Record<string, unknown>> {
  return readBusiness((await apiClient.get('/business/settings', { signal })).data);
}

/** Replaces all of it, and resolves with it as it was saved. */
export async function putBusinessSettings(settings: Record<string, unknown>): Promise<Record<string, unknown>> {
  return readBusiness((await apiClient.put('/business/settings', settings)).data);
}

function readBusiness(data: unknown): Record<string, unknown> {
  const reply = asRecord(data);
  return reply.business ? asRecord(reply.business) : reply;
}
