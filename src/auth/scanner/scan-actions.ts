/*
 * Carries out one chosen action on a scan result: opens an address, copies, shares or calls the
 * sign-in API. A branch returns a notice, or an empty string when there is nothing to tell.
 * Failures are thrown, and `useScanResult` turns them into its error text.
 */
import { leavePage } from '../../core/connection/leave-page';
import { MAP_ORIGIN } from '../../config';
import { copyTextToClipboard } from '../../platform/browser/clipboard';
import { openExternalUrl } from '../../platform/browser/external-links';
import { shareContent } from '../../platform/browser/share';
import { approveQrLogin, exchangeQrLogin, exchangeQrLoginCode } from '../qr/qr-login-api';
import type { ScanAction, ScanResult } from './scan-payload';

/** Runs the action that the user has chosen. Resolves with a message or fails with an error text, both for the user. */
export async function runScanAction(action: ScanAction, { raw, title, meta = {} }: ScanResult): Promise<string> {
  // There is no default branch, so under strict null checks a new `ScanAction` without a case here
  // does not compile.
  switch (action) {
    case 'open-url':
      await openExternalUrl(raw);
      return '';
    case 'call':
    case 'email':
    case 'sms':
      location.assign(raw); // The system opens such an address, and the page stays.
      return '';
    case 'map':
      await openExternalUrl(
        `${MAP_ORIGIN}/maps/?q=${encodeURIComponent(meta.lat ?? '')},${encodeURIComponent(meta.lng ?? '')}`,
      );
      return '';
    case 'copy-password':
      return copy(meta.password || raw, 'Пароль скопирован');
    case 'copy':
      return copy(raw);
    case 'share':
      // If sharing reports false, the text is copied instead and the user gets the copy notice.
      return (await shareContent({ title, text: raw })) ? '' : copy(raw);
    case 'login':
      // The exchange must succeed before the page is left. If it throws, the page stays and can
      // show the error.
      await exchangeQrLogin(raw);
      await leavePage('/');
      return '';
    case 'pairing-code':
      // Sends the normalized code from `meta`, not the scanned spelling: "ABCDEFGHJK" for
      // "abcd-efgh-jk".
      await exchangeQrLoginCode(meta.code ?? '');
      await leavePage('/');
      return '';
    case 'approve':
      if (!meta.requestId) throw new Error('Некорректный код входа');
      await approveQrLogin(meta.requestId);
      return 'Вход подтверждён на другом устройстве';
  }
}

async function copy(text: string, notice = 'Скопировано в буфер обмена'): Promise<string> {
  // A false result becomes an error, so the notice appears only after a successful copy.
  if (!(await copyTextToClipboard(text))) throw new Error('Не удалось скопировать');
  return notice;
}
