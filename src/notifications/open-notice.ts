import { emitAppEvent } from '../core/events';
import { goToPage } from '../core/page-address';
import { openExternalUrl } from '../platform/external-links';
import type { PushData, PushMessage } from './push-data';
import { pushedNoticeOf } from './push-records';

/** Opens where a notice of the service leads, or else the notice itself. */
export function openPushedNotice(data: PushData, shown: PushMessage['notification']): void {
  const notice = pushedNoticeOf(data, shown);
  if (notice.actionUrl) openNoticeTarget(notice.actionUrl);
  else emitAppEvent('chat-system-notification', { ...notice });
}

/** Opens what `noticeTarget` has found safe: pages of the app in place, others outside it. */
export function openNoticeTarget(target: string): void {
  if (target.startsWith('/')) goToPage(target);
  else void openExternalUrl(target);
}
