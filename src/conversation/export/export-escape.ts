import { stripMarkdown } from '../../core/text/preview-text';

const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** A text as it may stand in a page and in the quotes of an attribute. */
export const escapeHtml = (text: unknown): string =>
  String(text ?? '').replace(/[&<>"']/g, (character) => ENTITIES[character] ?? '');

/** What somebody wrote: without the marks of its formatting, with its lines. */
export const exportTextToHtml = (text: string | undefined): string =>
  escapeHtml(stripMarkdown(text)).replaceAll('\n', '<br>');
