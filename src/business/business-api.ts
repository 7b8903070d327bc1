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
export async function getBusinessSettings(): Promise<Record<string, unknown>> {
  const { data } = await apiClient.get('/business/settings');
  const reply = asRecord(data);
  return reply.business ? asRecord(reply.business) : reply;
}
