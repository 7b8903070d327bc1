import { notificationKindLabel } from './kind-labels';

/** Signs that only look like markers: in sums, masks of file names and code, smileys, names and the lines of forms. */
export const MARKER_SIGNS = new RegExp(
  [
    /(?<=[\p{L}\p{N}])\*(?=[\p{L}\p{N}])|(?<=[a-zA-Z\d)])\*\*(?=\d)|(?<=\()\*(?=\))/u,
    /(?<=^|[\s\\/(«])\*(?=\.)/,
    /\\[*_]+(?=[\p{L}\p{N}(])/u,
    /[-^*=>]_[-^*=<]|(?<=@)_/,
    /(?<!\S)\*{4,}(?!\S)|_{4,}/,
  ]
    .map(({ source }) => source)
    .join('|'),
  'u',
);

/**
 * A formatted part, or a marker whose partner was cut off. Markers of words stand at their edges, so "file_name_v2.txt"
 * and "a || b" have none.
 */
const FORMATTED = new RegExp(
  [
    `(?<kept>${MARKER_SIGNS.source}|https?://\\S+)`,
    /`(?<code>[^`]*)`/,
    /(?<strong>\*\*\*?|~~(?!~))(?=\S)(?<inStrong>[\s\S]*?\S)\k<strong>/,
    /(?<!\w)(?<edge>__|\|\|)(?=\S)(?<inEdge>[\s\S]*?\S)\k<edge>(?!\w)/,
    /(?<![\p{L}\p{N}_*])(?<em>[_*])(?=\S)(?<inEm>[\s\S]*?(?!\k<em>)\S)\k<em>(?![\p{L}\p{N}_*])/u,
    /(?<![\p{L}\p{N}*~])(?:\*\*|__|~~|\|\||`)(?=[^\s*~])|(?<=\s)(?:\*\*|__|~~|\|\||`)$/u,
  ]
    .map((part) => (typeof part === 'string' ? part : part.source))
    .join('|'),
  'gu',
);

/** Longer texts have no formatting either where they are shown. */
const MAX_FORMATTED_LENGTH = 10_000;

/** The text without its formatting marks. `inSpoiler` can take the place of what a spoiler hides. */
export function stripMarkdown(text: string | null | undefined, inSpoiler?: string): string {
  if (!text) return '';
  const start = text.slice(0, MAX_FORMATTED_LENGTH);
  const plain = start.replace(FORMATTED, (...match) => {
    const { kept, code, inStrong, edge, inEdge, inEm } = match.at(-1) as Record<string, string | undefined>;
    if (edge === '||' && inSpoiler !== undefined) return inSpoiler;
    return kept ?? code ?? stripMarkdown(inStrong ?? inEdge ?? inEm, inSpoiler);
  });
  return plain + text.slice(start.length);
}

/** A link with its label. In the label, a bracket has a backslash before it. */
const LABELLED_LINK = /(?<!\\)\[((?:\\[[\]]|[^[\]\\])*)\]\(((?:https?:|mailto:|tel:)(?:[^\s()]|\([^\s()]*\))*)\)/gi;

const labelsOf = (text: string): string =>
  text.replace(LABELLED_LINK, (_, label: string, address: string) => label.replace(/\\([[\]])/g, '$1') || address);

/** The text in one line, without formatting and spoilers, and cut to `limit` characters. 0 does not cut. */
export function previewText(text: string | null | undefined, limit = 100): string {
  // Formatting takes little of a text, so no more than this is needed. Only spoilers can be long.
  const start = limit > 0 && !text?.includes('||') ? text?.trimStart().slice(0, limit * 10) : text;
  const line = stripMarkdown(labelsOf(start ?? ''), '…')
    .replace(/\s+/g, ' ')
    .trim();
  if (limit <= 0 || line.length <= limit) return line;
  return `${line.slice(0, limit).replace(HALF_CHARACTER, '').trimEnd()}…`;
}

/** The first half of an emoji that was cut in two. */
const HALF_CHARACTER = /[\uD800-\uDBFF]$/;

/** Cuts a text to a number of characters, at the end of a word if there is one nearby. */
export function truncateText(text: string, limit: number): string {
  const characters = Array.from(text);
  if (characters.length <= limit) return text;
  const cut = characters.slice(0, limit);
  const lastBlank = cut.findLastIndex((character) => /[ \n\t]/.test(character));
  const end = lastBlank >= limit * 0.8 ? lastBlank : limit;
  return `${cut.slice(0, end).join('').trimEnd()}…`;
}

/**
 * A text in Hebrew or Arabic, or a line that begins at the right because of one. Only letters count: the digits and signs of
 * these scripts also stand in smileys.
 */
const FROM_RIGHT = /^\P{L}*(?=\p{L}|\u200F)[\u0590-\u08FF\u200F]/u;

/**
 * Returns "Вы: текст". With a text in Hebrew or Arabic, the whole line begins at the right. Else the text's last sign would
 * stand before it, and a narrow line would show only its end.
 */
export const introduceText = (words: string, text: string): string =>
  `${FROM_RIGHT.test(text) ? '\u200F' : ''}${words}: ${text}`;

/** The fields of a message that a notification needs. Messages of the service and of the store both have them. */
interface NotifiedMessage {
  kind?: string;
  attachments?: readonly { kind?: string; media_type?: string; type?: string }[];
  poll?: unknown;
}

/** Returns "Фото ×3, Видео: текст", or the parts of it that exist. */
export function notificationMessagePreview(message: NotifiedMessage, text = ''): string {
  const counts = new Map<string, number>();
  for (const kind of notifiedKinds(message)) {
    const label = notificationKindLabel(kind) ?? 'Файл';
    counts.set(label, (counts.get(label) ?? 0) + 1);
  }
  const labels = [...counts].map(([label, count]) => (count > 1 ? `${label} ×${count}` : label)).join(', ');
  if (labels && text) return introduceText(labels, text);
  return labels || text || 'Новое сообщение';
}

function notifiedKinds({ kind, attachments = [], poll }: NotifiedMessage): string[] {
  if (attachments.length > 0) return attachments.map((file) => file.kind || file.media_type || file.type || 'file');
  if (kind && notificationKindLabel(kind)) return [kind];
  return poll ? ['poll'] : [];
}
