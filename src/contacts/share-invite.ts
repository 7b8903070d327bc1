import { getChatWebBase } from '../core/connection/bases';
import { copyTextToClipboard } from '../platform/clipboard';
import { shareContent } from '../platform/share';
import { showInAppToast } from '../ui/layers/in-app-toast';

const TITLE = 'Приглашение в Таво.Чат';
const TEXT =
  'Я пользуюсь мессенджером Таво.Чат от ТАВОЛЕН, где главные принципы: свобода и безопасность. Присоединяйся!';

/** Lets the user invite somebody with the system's share sheet, or by pasting the invitation where there is none. */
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
