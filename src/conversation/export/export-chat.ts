import { accountChangedError } from '../../core/api/api-errors';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { useAuthStore } from '../../core/stores/auth-store';
import { findChat } from '../../core/stores/chat-store';
import { watchSignedInUser } from '../../core/stores/signed-in-user';
import { isNumericId, compareMessageIds } from '../../core/text/ids';
import { cleanFileName } from '../../core/text/file-names';
import { keepScreenAwake } from '../../platform/keep-awake';
import { type InAppToast, showInAppToast } from '../../ui/layers/in-app-toast';
import { fetchHistoryPage } from '../history/history-pages';
import { exportTextFile } from './export-file';
import { buildExportPage } from './export-html';
import { embedExportMedia } from './export-media';
import { outlastOutages } from './outlast-outages';

const MAX_PAGES = 400;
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
  const tell = (body: string) => showProgress({ title: 'Экспорт чата', body });
  tell('Загрузка истории…');
  try {
    const { messages, embedded, wanted } = await exportChatHtml(chat, tell);
    // The user may delete the chat after this, and has to know what the file lacks.
    const media = embedded < wanted ? `${embedded} из ${wanted}` : embedded;
    const body = `Сообщений: ${messages} · медиа: ${media}`;
    showProgress({ title: 'Чат экспортирован', body, tone: 'success' });
  } catch {
    showProgress({ title: 'Ошибка экспорта', body: 'Не удалось экспортировать чат', tone: 'error' });
  } finally {
    running.delete(chatId);
    if (running.size === 0) void keepScreenAwake(false, EXPORT);
  }
}

/** Each notice replaces the one before. */
const showProgress = (toast: InAppToast) => showInAppToast({ ...toast, id: EXPORT });

async function exportChatHtml({ id, name }: Chat, tell: (progress: string) => void) {
  const isSameUser = watchSignedInUser();
  const messages = await fetchFullHistory(id, (count) => tell(`Загрузка истории… (${count})`));
  let wanted = 0;
  const media = await embedExportMedia(messages, (done, count) => {
    wanted = count;
    tell(`Медиа ${done}/${count}…`);
  });
  tell('Формирование файла…');
  const now = new Date();
  const myName = useAuthStore.getState().user?.name || 'Вы';
  const page = await buildExportPage({ name: name || 'Собеседник', myName, messages, media }, now);
  // Another user may have signed in meanwhile. This chat is not theirs to save.
  if (!isSameUser()) throw accountChangedError();
  const fileName = cleanFileName(name || 'chat').slice(0, NAME_LENGTH);
  await exportTextFile(`talchat-${fileName}-${now.toISOString().slice(0, 10)}.html`, page, 'text/html');
  return { messages: messages.length, embedded: media.size, wanted };
}

/** The whole history of the chat, oldest first. */
async function fetchFullHistory(chatId: string, onProgress: (count: number) => void): Promise<Message[]> {
  const messages: Message[] = [];
  let cursor: string | null = null;
  for (let page = 0; page < MAX_PAGES; page += 1) {
    const { messages: loaded, prevCursor } = await outlastOutages(() => fetchHistoryPage(chatId, cursor, null));
    messages.push(...loaded);
    onProgress(messages.length);
    if (!prevCursor) break;
    cursor = prevCursor;
  }
  const byId = new Map<string, Message>();
  for (const message of messages) if (!byId.has(message.id)) byId.set(message.id, message);
  return [...byId.values()].sort(compareByTime);
}

function compareByTime(a: Message, b: Message): number {
  const byTime = timeOf(a) - timeOf(b);
  if (byTime !== 0 || !isNumericId(a.id) || !isNumericId(b.id)) return byTime;
  return compareMessageIds(a.id, b.id);
}

const timeOf = ({ rawTime }: Message): number => Date.parse(rawTime ?? '') || 0;
