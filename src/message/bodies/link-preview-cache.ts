/** Finds the addresses that get a card, and remembers the cards on this device. */

import { isRecord } from '../../core/text/values';
import { readLocalJson, storeLocalValue } from '../../platform/local-storage';

/** A page's description of itself. */
export interface LinkPreviewData {
  siteName?: string;
  title?: string;
  description?: string;
  image?: string;
}

/** Full addresses, and site names without "https://". */
const PREVIEW_URL_PATTERN =
  /https?:\/\/[^\s<>"')\]]+|(?:[a-z\d](?:[a-z\d-]{0,61}[a-z\d])?\.){1,10}[a-z]{2,}(?::\d{2,5})?(?:\/[^\s<>"')\]]*)?/gi;

function normalizePreviewUrl(match: string): string {
  const address = match.replace(/[.,!?;:]+$/, '');
  return /^https?:\/\//i.test(address) ? address : `https://${address}`;
}

/** The addresses of a text in their order, each once. */
export function previewUrlsOf(text: string): string[] {
  const pages = Array.from(text.matchAll(PREVIEW_URL_PATTERN)).filter((match) => !isPartOfMail(text, match));
  return [...new Set(pages.map(([match]) => normalizePreviewUrl(match)))];
}

/** Both parts of a mail address look like the name of a site. */
function isPartOfMail(text: string, { 0: match, index }: RegExpExecArray): boolean {
  return !/^https?:/i.test(match) && (text[index - 1] === '@' || /^[\w.+-]*@/.test(text.slice(index + match.length)));
}

const LINK_PREVIEW_CACHE_KEY = 'chat:link-preview-cache:v1';
const MAX_PREVIEWS = 200;
const MAX_TEXT_LENGTH = 300;
const MAX_ADDRESS_LENGTH = 1000;

/** Null for a page without a description. */
let previews: Map<string, LinkPreviewData | null> | null = null;

/** The stored preview of an address; undefined when there is none. */
export const recallLinkPreview = (url: string): LinkPreviewData | null | undefined => loadPreviews().get(url);

export function rememberLinkPreview(url: string, preview: LinkPreviewData | null): void {
  if (url.length > MAX_ADDRESS_LENGTH) return;
  const known = loadPreviews();
  const [oldest] = known.keys();
  if (!known.has(url) && known.size >= MAX_PREVIEWS && oldest !== undefined) known.delete(oldest);
  known.set(url, preview);
  storeLocalValue(LINK_PREVIEW_CACHE_KEY, JSON.stringify([...known]));
}

/** Reads a preview from an answer or from the storage. Texts are cut to the length that a card can show. */
export function readLinkPreview(value: unknown): LinkPreviewData | null {
  if (!isRecord(value)) return null;
  const read = (key: string) => (typeof value[key] === 'string' ? value[key] : '');
  const text = (key: string) => read(key).slice(0, MAX_TEXT_LENGTH) || undefined;
  const image = read('image');
  return {
    siteName: text('siteName'),
    title: text('title'),
    description: text('description'),
    image: image.length <= MAX_ADDRESS_LENGTH ? image || undefined : undefined,
  };
}

function loadPreviews(): Map<string, LinkPreviewData | null> {
  previews ??= new Map(readStoredPreviews().slice(-MAX_PREVIEWS));
  return previews;
}

function readStoredPreviews(): [string, LinkPreviewData | null][] {
  const stored = readLocalJson(LINK_PREVIEW_CACHE_KEY);
  if (!Array.isArray(stored)) return [];
  return stored.flatMap((pair: unknown) =>
    Array.isArray(pair) && typeof pair[0] === 'string' ? [[pair[0], readLinkPreview(pair[1])]] : [],
  );
}
