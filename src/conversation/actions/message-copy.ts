import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { isUnreadable } from '../../core/secret/cipher';
import { useAuthStore } from '../../core/stores/auth-store';
import { copiedKindLabel } from '../../core/text/kind-labels';
import { formatWrittenPhone } from '../../core/text/written-phone';
import { shownTranscripts } from '../../message/audio/voice-transcript';
import { copyTextToClipboard } from '../../platform/browser/clipboard';
import { showInAppToast } from '../../ui/layers/in-app-toast';

/** Copies messages. Several messages are copied with the names of their authors. */
export async function copyMessages(chat: Chat, messages: readonly Message[]): Promise<void> {
  const ownName = useAuthStore.getState().user?.name || 'Вы';
  const text = joinMessages(messages, ({ from, author }) =>
    from === 'me' ? ownName : author || chat.name || 'Собеседник',
  );
  if (!text) return;
  const isCopied = await copyTextToClipboard(text);
  if (isCopied) showInAppToast({ title: 'Скопировано', tone: 'success' });
  else showInAppToast({ title: 'Не удалось скопировать', tone: 'error' });
}

/**
 * A single message becomes its bare text. Several messages stand under the names of their authors; neighbours of the
 * same author share one name.
 */
export function joinMessages(messages: readonly Message[], authorOf: (message: Message) => string): string {
  const [first] = messages;
  if (!first || messages.length === 1) return first ? messageCopyText(first) : '';
  const runs: { author: string; texts: string[] }[] = [];
  for (const message of messages) {
    const author = authorOf(message);
    const text = messageCopyText(message);
    const run = runs.at(-1);
    if (run?.author === author) run.texts.push(text);
    else runs.push({ author, texts: [text] });
  }
  return runs
    .map(({ author, texts }) => ({ author, text: texts.filter(Boolean).join('\n') }))
    .filter(({ text }) => text)
    .map(({ author, text }) => `${author}:\n${text}`)
    .join('\n\n');
}

/** The text of a message, or else the words of a recording that stand below it, or else its kind. */
function messageCopyText(message: Message): string {
  const { id, text, caption, kind, attachments = [], poll, contact } = message;
  const written = isUnreadable(message) ? '' : (text || caption || '').trim();
  const details = poll?.question ?? [contact?.name, formatWrittenPhone(contact?.phone)].filter(Boolean).join(', ');
  return written || shownTranscripts.get(id) || copiedKindLabel(attachments[0]?.kind ?? kind, details);
}
