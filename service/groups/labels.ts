/*
 * Reads a label from a request body and refuses a colour outside the fixed palette.
 */
import { badRequest } from '../http/api-error.ts';
import { readText, requireText } from '../http/read.ts';

const COLORS = ['#0075FF', '#00A500', '#FF7700', '#FF2525', '#803BD5', '#0096A6', '#2F80ED', '#7A5CFF'];
const MAX_TITLE = 64;

/** The title and colour of a new topic or status. */
export function readLabel(body: Record<string, unknown>): { title: string; color: string } {
  // Upper case comes before the comparison, so "#00a500" is accepted. An empty colour becomes the
  // first one in the list.
  const color = readText(body.color).toUpperCase() || '#0075FF';
  if (!COLORS.includes(color)) throw badRequest('Выберите цвет из списка');
  return { title: requireText(body.title, 'Введите название', MAX_TITLE), color };
}
