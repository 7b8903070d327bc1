/** Builds the page of an exported chat. The page works without a network and contains no scripts. */

import type { Message, Poll, ReplyInfo } from '../../core/records/message';
import { exportKindLabel } from '../../core/text/kind-labels';
import { localFormat } from '../../core/stores/date-formats';
import { pause } from '../../platform/browser/pause';
import { createAttachmentWriter } from './export-attachments';
import { escapeHtml, exportTextToHtml } from './export-escape';
import type { TextPiece } from './export-file';
import type { MediaMap } from './export-media';
import { EXPORT_STYLES } from './export-styles';

interface ExportedChat {
  /**
   * Also stands as the author of received messages that name none.
   */
  name: string;
  /** The user's name in the page. */
  myName: string;
  /**
   * Expected oldest first, because a day heading is written wherever the day differs from the one
   * before.
   */
  messages: readonly Message[];
  media: MediaMap;
  /** Says which messages the page lacks; empty when it has all. */
  gap: string;
}

/** The number of messages that are written without a pause. Each pause lets the app do something else. */
const AT_ONCE = 500;

/** The page as blobs, which the browser keeps outside of the app's memory. */
export async function buildExportPage(chat: ExportedChat, now: Date): Promise<Blob[]> {
  const { name, myName, messages, media } = chat;
  // One writer serves the whole page, because it adds up the embedded bytes. A new one for each
  // message would start again at zero and lift the size limit.
  const writeAttachment = createAttachmentWriter(media);
  const parts = [new Blob([headOf(name), openingOf(chat, now)])];
  // Kept outside the batches, so that a day that continues in the next batch gets no second
  // heading.
  let lastDay = '';
  for (let start = 0; start < messages.length; start += AT_ONCE) {
    const pieces: TextPiece[] = [];
    for (const message of messages.slice(start, start + AT_ONCE)) {
      const day = dayOf(message);
      // A message without a readable time has an empty day. It stays under the current heading and
      // leaves lastDay as it is.
      if (day && day !== lastDay) {
        pieces.push(`    <div class="day"><span>${escapeHtml(day)}</span></div>\n`);
        lastDay = day;
      }
      const author = message.from === 'me' ? myName : message.author || name;
      pieces.push(...writeMessage(message, author, writeAttachment));
    }
    // Each batch becomes a blob at once, so its strings need not stay in memory until the page is
    // complete. 1200 messages give three batches and, with the opening and the footer, five blobs.
    parts.push(new Blob(pieces));
    await pause();
  }
  return [...parts, new Blob(['    <footer>Таво.Чат — экспорт переписки</footer>\n  </div>\n</body>\n</html>'])];
}

/**
 * Has to remain a function: it reads POLICY, which is initialized further down, so building the
 * text while the module loads would throw. The policy stands before the styles and allows them
 * inline, since the page carries its own style element.
 */
const headOf = (name: string): string => `<!doctype html>
<html lang="ru">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${POLICY}">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Экспорт чата — ${escapeHtml(name)}</title>
<style>
${EXPORT_STYLES.map((rule) => `  ${rule}`).join('\n')}
</style>
</head>
<body>
  <div class="wrap">
`;

/** The page may show texts, pictures and sound. A script that got into the file would not run. */
const POLICY =
  "default-src 'none'; style-src 'unsafe-inline'; img-src data: https: http:; media-src data: https: http:";

function openingOf({ name, messages, gap }: ExportedChat, now: Date): string {
  const time = escapeHtml(now.toLocaleString('ru-RU'));
  const lines = [
    `<h1>${escapeHtml(name)}</h1>`,
    `<div class="sub">Экспортировано ${time} · сообщений: ${messages.length}</div>`,
    gap && `<div class="sub">${escapeHtml(gap)}</div>`,
  ];
  // An empty gap is dropped here and leaves no blank line. The empty last entry ends the header
  // with a line break.
  return ['    <header>', ...lines.filter(isWritten).map((line) => `      ${line}`), '    </header>', ''].join('\n');
}

type AttachmentWriter = ReturnType<typeof createAttachmentWriter>;

/**
 * Returns pieces instead of one string, because embedded media are blobs that must reach the final
 * Blob unchanged.
 */
function writeMessage(message: Message, author: string, writeAttachment: AttachmentWriter): TextPiece[] {
  const { from, attachments = [], time } = message;
  const text = message.text || message.caption || '';
  // Without the label of its kind, a message with neither words nor attachments could show an
  // empty bubble.
  const isUnnamed = attachments.length === 0 && message.kind !== 'text' && !text;
  const before = [
    message.forwardFrom?.name && `<div class="fwd">Переслано от ${escapeHtml(message.forwardFrom.name)}</div>`,
    message.replyTo && writeReply(message.replyTo),
  ];
  // Conditions that do not hold leave undefined, an empty string or, for an empty reaction list,
  // 0. isWritten removes them all, so no stray 0 gets into the page.
  const after = [
    isUnnamed && `<div class="att att-meta">${escapeHtml(exportKindLabel(message.kind))}</div>`,
    text && `<div class="text">${exportTextToHtml(text)}</div>`,
    message.poll && writePoll(message.poll),
    message.reactions?.length && writeReactions(message.reactions),
    message.editedAt && '<div class="edited">изменено</div>',
  ];
  const media: TextPiece[] =
    attachments.length > 0 ? ['<div class="atts">', ...attachments.flatMap(writeAttachment), '</div>'] : [];
  // Every child is a list of pieces that forms one line. Without attachments, media is an empty
  // list, which is filtered out below so that it adds no blank line.
  const children = [...before.filter(isWritten).map(alone), media, ...after.filter(isWritten).map(alone)];
  return [
    `    <div class="msg ${from === 'me' ? 'out' : 'in'}">
    <div class="bubble">
      <div class="author">${escapeHtml(author)}</div>
      `,
    ...joinLines(children.filter(({ length }) => length > 0)),
    `
      <div class="time">${escapeHtml(time)}</div>
    </div>
  </div>
`,
  ];
}

const isWritten = (part: unknown): part is string => typeof part === 'string' && part !== '';
const alone = (part: string): TextPiece[] => [part];
/**
 * Puts the line breaks between the lists as pieces of their own: [['a'], ['b', blob]] becomes 'a',
 * break, 'b', blob. Joining into a string would turn a blob into "[object Blob]".
 */
const joinLines = (lines: readonly TextPiece[][]): TextPiece[] =>
  lines.flatMap((line, index) => (index > 0 ? ['\n      ', ...line] : line));

/**
 * Prefers the quoted part to the whole text. A reply to something without words shows the label of
 * its kind.
 */
function writeReply({ author, quote, text, kind }: ReplyInfo): string {
  const words = exportTextToHtml(quote || text || exportKindLabel(kind || 'file'));
  const name = escapeHtml(author || 'Сообщение');
  return `<div class="reply"><span class="reply-author">${name}</span><span class="reply-text">${words}</span></div>`;
}

function writePoll({ question, options }: Poll): string {
  const rows = options.map(({ text, votes }) => `<li>${escapeHtml(text)} — ${escapeHtml(votes)}</li>`);
  return `<div class="poll"><div class="poll-q">📊 ${escapeHtml(question)}</div><ul>${rows.join('')}</ul></div>`;
}

/**
 * The caller skips empty lists, so no empty row is written.
 */
const writeReactions = (reactions: NonNullable<Message['reactions']>): string =>
  `<div class="reactions">${reactions
    .map(({ reaction, count }) => `<span class="reaction">${escapeHtml(reaction)} ${escapeHtml(count)}</span>`)
    .join('')}</div>`;

const DAY = localFormat({ day: 'numeric', month: 'long', year: 'numeric' });

/**
 * Gives the heading text itself, which the caller compares to notice a new day. A missing or
 * unreadable time gives an empty string, which means no heading.
 */
function dayOf({ rawTime }: Message): string {
  const time = rawTime ? Date.parse(rawTime) : Number.NaN;
  return Number.isNaN(time) ? '' : DAY.format(time);
}
