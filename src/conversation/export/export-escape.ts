import { stripMarkdown } from '../../core/text/preview-text';

const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** Escapes a text for the page and for quoted attributes. */
export const escapeHtml = (text: unknown): string =>
  String(text ?? '').replace(/[&<>"']/g, (character) => ENTITIES[character] ?? '');

/** The text of a message without formatting marks, with its line breaks. */
export const exportTextToHtml = (text: string | undefined): string =>
  escapeHtml(stripMarkdown(text)).replaceAll('\n', '<br>');
