import { readAttachments } from '../messages/read-attachments.ts';
import { isRecord, readText } from '../http/read.ts';
import type { Service } from '../service.ts';

const MAX_REPLIES = 100;

/** What somebody has set for their business; the blocks that this service does not act on are kept as they came. */
export type BusinessRow = Record<string, unknown> & { quickReplies: Record<string, unknown>[] };

export const businesses = (service: Service) => service.state.table<number, BusinessRow>('businesses');

export function registerBusiness(service: Service): void {
  service.route('GET /business/settings', ({ user }) => ({
    business: businesses(service).get(user.id) ?? { quickReplies: [] },
  }));

  service.route('PUT /business/settings', ({ user, body }) => {
    const { profile, greeting, away, workHours, quickReplies } = body;
    const replies = Array.isArray(quickReplies) ? quickReplies.filter(isRecord).slice(0, MAX_REPLIES) : [];
    const business = { profile, greeting, away, workHours, quickReplies: replies.map(readQuickReply) };
    businesses(service).set(user.id, business);
    return { business };
  });
}

const readQuickReply = ({ shortcut, text, attachments }: Record<string, unknown>, index: number) => ({
  id: index + 1,
  shortcut: readText(shortcut, 50).replace(/^\//, ''),
  text: readText(text, 4000),
  attachments: readAttachments(attachments),
});
