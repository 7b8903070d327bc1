/** Reads the reactions, statuses, buttons and the contact of a message. */

import { reactionEmoji } from '../reactions';
import { readWrittenText } from '../text/repair-encoding';
import { safeColor } from '../text/safe-color';
import { asRecord, firstOf, isRecord, recordsOf, toNumber, toText } from '../text/values';
import type { ContactInfo, InlineButton, MessageStatusEntry, Reaction } from './message';
import { readShownName } from '../text/shown-name';

type ServerRecord = Record<string, unknown>;

/**
 * The original fields are spread first and the cleaned ones written over them, so extra fields
 * survive. The code 'heart' becomes an emoji, and a missing count becomes 0.
 */
export function readReactions(list: unknown): Reaction[] {
  return recordsOf(list).map((record) => {
    const code = toText(record.reaction) ?? '';
    return {
      ...record,
      reaction: reactionEmoji(code),
      count: toNumber(record.count),
      userIds: readUserIds(record.userIds),
    };
  });
}

/**
 * Filters after the conversion, because a missing id has become 0 and a missing title an empty
 * string by then. Thus { id: 2 } and { title: 'Нет' } are both dropped.
 */
export function readMessageStatuses(message: ServerRecord): MessageStatusEntry[] {
  return recordsOf(firstOf(message, 'messageStatuses', 'message_statuses'))
    .map((entry) => ({
      id: toNumber(firstOf(entry, 'id', 'statusId', 'status_id')),
      title: readWrittenText(firstOf(entry, 'title', 'name')) ?? '',
      color: safeColor(entry.color, '#0075FF'),
      count: toNumber(entry.count),
      userIds: readUserIds(firstOf(entry, 'userIds', 'user_ids')),
      createdAt: toText(firstOf(entry, 'createdAt', 'created_at')) ?? null,
    }))
    .filter(({ id, title }) => id !== 0 && title !== '');
}

/**
 * The detour through toText matters: Number(null) would be 0 and pass as an id, and Number would
 * throw on an object that can't be turned into a primitive. As it is, ['7', 'x'] gives [7].
 */
const readUserIds = (list: unknown): number[] =>
  Array.isArray(list) ? list.map((id) => Number(toText(id))).filter((id) => Number.isFinite(id)) : [];

/** The rows of buttons under a bot's message. A button outside a row gets its own row. */
export function readButtons(message: ServerRecord): InlineButton[][] | undefined {
  const rows =
    firstOf(message, 'inlineKeyboard', 'inline_keyboard', 'buttons') ??
    firstOf(asRecord(message.replyMarkup), 'inlineKeyboard', 'inline_keyboard') ??
    asRecord(message.reply_markup).inline_keyboard;
  if (!Array.isArray(rows)) return undefined;
  // Buttons without text go first and then the rows left empty by that, so no blank row remains.
  // The result can be an empty list, whereas undefined means that no list was given.
  return rows
    .map((row: unknown) => recordsOf(Array.isArray(row) ? row : [row]).map(readButton))
    .map((row) => row.filter(({ text }) => text !== ''))
    .filter((row) => row.length > 0);
}

/**
 * An 'action' can fill both data and callbackData: { text: 'Да', action: 'yes' } gives 'yes' in
 * each.
 */
const readButton = (button: ServerRecord): InlineButton => ({
  text: readWrittenText(firstOf(button, 'text', 'label')) ?? '',
  url: toText(button.url) || undefined,
  data: toText(firstOf(button, 'data', 'action')) || undefined,
  callbackData: toText(firstOf(button, 'callbackData', 'callback_data', 'action')) || undefined,
});

export function readContactInfo(file: ServerRecord): ContactInfo | undefined {
  if (!isRecord(file.meta)) return undefined;
  const { meta } = file;
  return {
    name: readShownName(meta.name || file.name) || undefined,
    phone: toText(meta.phone) || undefined,
    userId: toText(meta.userId),
    userName: readShownName(meta.userName) || undefined,
  };
}
