/** A single notice of the service, received by push, event or address. */

import { isRecord, toTrimmedString } from '../../core/text/values';
import { BODY_NAMES, NOTICE_TITLE_NAMES } from '../push-content/notice-fields';

export interface SystemNotice {
  title: string;
  body: string;
  type?: string;
  /** The name of the addressed account, on devices with several accounts. */
  accountLabel?: string;
  /** When it was sent. */
  at?: string;
}

/** Reads a notice of any origin. A field may have several names; the first one that is not empty counts. */
export function parseSystemNotification(value: unknown): SystemNotice | null {
  if (!isRecord(value)) return null;
  const read = (...names: string[]) => names.map((name) => toTrimmedString(value[name])).find(Boolean);
  return {
    title: read(...NOTICE_TITLE_NAMES) ?? 'Системное уведомление',
    body: read(...BODY_NAMES) ?? 'Откройте приложение, чтобы посмотреть детали.',
    type: read('type', 'event'),
    accountLabel: read('accountLabel', 'account_label'),
    at: read('at', 'createdAt', 'created_at'),
  };
}
