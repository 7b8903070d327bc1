import type { Chat } from '../../core/records/chat';
import { useAuthStore } from '../../core/stores/auth-store';
import { findChat } from '../../core/stores/chat-store';
import { cleanFileName } from '../../core/text/file-names';
import { keepScreenAwake } from '../../platform/browser/keep-awake';
import { type InAppToast, showInAppToast } from '../../ui/layers/in-app-toast';
import { exportTextFile } from './export-file';
import { fetchFullHistory } from './export-history';
import { buildExportPage } from './export-html';
import { embedExportMedia } from './export-media';

const NAME_LENGTH = 60;
const EXPORT = 'export-chat';

/** The chats that are being exported. */
const running = new Set<string>();

/** Saves a whole chat as one page and shows the progress. The export goes on when the user opens something else. */
export async function exportChat(chatId: string): Promise<void> {
  const chat = findChat(chatId);
  if (!chat || running.has(chatId)) return;
  running.add(chatId);
  void keepScreenAwake(true, EXPORT);
  // Each notice replaces the one before, but not that of another chat.
  const show = (toast: InAppToast) => showInAppToast({ ...toast, id: `${EXPORT}-${chatId}` });
  const tell = (body: string) => show({ title: 'Экспорт чата', body, stays: true });
  tell('Загрузка истории…');
  try {
    const { messages, embedded, wanted, gap } = await exportChatHtml(chat, tell);
    // The user may delete the chat after this, and has to know what the file lacks.
    const media = embedded < wanted ? `${embedded} из ${wanted}` : embedded;
    const body = `Сообщений: ${messages} · медиа: ${media}`;
    if (gap) show({ title: 'Чат экспортирован не полностью', body: `${gap} ${body}`, tone: 'error' });
    else show({ title: 'Чат экспортирован', body, tone: 'success' });
  } catch {
    show({ title: 'Ошибка экспорта', body: 'Не удалось экспортировать чат', tone: 'error' });
  } finally {
    running.delete(chatId);
    if (running.size === 0) void keepScreenAwake(false, EXPORT);
  }
}

async function exportChatHtml({ id, name }: Chat, tell: (progress: string) => void) {
  const { messages, gap } = await fetchFullHistory(id, (count) => tell(`Загрузка истории… (${count})`));
  let wanted = 0;
  const media = await embedExportMedia(messages, (done, count) => {
    wanted = count;
    tell(`Медиа ${done}/${count}…`);
  });
  tell('Формирование файла…');
  const now = new Date();
  const myName = useAuthStore.getState().user?.name || 'Вы';
  const page = await buildExportPage({ name: name || 'Собеседник', myName, messages, media, gap }, now);
  const fileName = cleanFileName(name || 'chat').slice(0, NAME_LENGTH);
  await exportTextFile(`talchat-${fileName}-${now.toISOString().slice(0, 10)}.html`, page, 'text/html');
  return { messages: messages.length, embedded: media.size, wanted, gap };
}
