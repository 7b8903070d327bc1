/*
 * Describes the settings a business saves and opens the table that holds them by user id. Someone
 * who has saved nothing has no row, so a reader must handle undefined.
 */
import type { AttachmentRecord } from '../state/records.ts';
import type { Service } from '../service.ts';
import type { WorkHours } from './work-hours.ts';

export interface AutoReply {
  enabled: boolean;
  text: string;
}

/** The settings of a user's business. */
export interface BusinessRow {
  profile?: {
    description?: string;
    category?: string;
    address?: string;
    phone?: string;
    email?: string;
    website?: string;
    workHours?: WorkHours;
  };
  greeting?: AutoReply;
  away?: AutoReply;
  quickReplies: { id: number; shortcut: string; text: string; attachments: AttachmentRecord[] }[];
}

export const businesses = (service: Service) => service.state.table<number, BusinessRow>('businesses');
