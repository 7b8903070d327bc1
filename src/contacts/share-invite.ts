import { getChatWebBase } from '../core/connection/bases';
import { copyTextToClipboard } from '../platform/browser/clipboard';
import { shareContent } from '../platform/browser/share';
import { showInAppToast } from '../ui/layers/in-app-toast';

const TITLE = 'Приглашение в Таво.Чат';
const TEXT =
  'Я пользуюсь мессенджером Таво.Чат от ТАВОЛЕН, где главные принципы: свобода и безопасность. Присоединяйся!';

/** Opens the system's share sheet with an invitation to the app. Without a share sheet the invitation is copied. */
export async function shareAppInvite(): Promise<void> {
  const url = getChatWebBase();
  const isShared = await shareContent({ title: TITLE, text: TEXT, url }).catch(() => false);
  if (isShared) return;
  const isCopied = await copyTextToClipboard(`${TEXT}\n${url}`);
  showInAppToast(
    isCopied
      ? { title: 'Приглашение скопировано', body: 'Вставьте его в письмо или сообщение', tone: 'success' }
      : { title: 'Не удалось поделиться', body: url, tone: 'error' },
  );
}
