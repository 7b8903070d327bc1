/** Which address of a text gets a card, and the cards this device remembers. */

import { isRecord } from '../../core/text/values';
import { readLocalJson, storeLocalValue } from '../../platform/local-storage';

/** What a page says of itself. */
export interface LinkPreviewData {
  siteName?: string;
  title?: string;
  description?: string;
  image?: string;
}

/** Whole addresses, and the bare names of sites. */
export const PREVIEW_URL_PATTERN =
  /https?:\/\/[^\s<>"')\]]+|(?:[a-z\d](?:[a-z\d-]{0,61}[a-z\d])?\.){1,10}[a-z]{2,}(?::\d{2,5})?(?:\/[^\s<>"')\]]*)?/gi;

export function normalizePreviewUrl(match: string): string {
  const address = match.replace(/[.,!?;:]+$/, '');
  return /^https?:\/\//i.test(address) ? address : `https://${address}`;
}

/** The distinct addresses of a text, in their order. */
export const previewUrlsOf = (text: string): string[] => [
  ...new Set(Array.from(text.matchAll(PREVIEW_URL_PATTERN), ([match]) => normalizePreviewUrl(match))),
];

const LINK_PREVIEW_CACHE_KEY = 'chat:link-preview-cache:v1';
const MAX_PREVIEWS = 200;

/** Null stands for a page that says nothing. */
let previews: Map<string, LinkPreviewData | null> | null = null;

/** What is known of an address; nothing when it was never asked for. */
export const recallLinkPreview = (url: string): LinkPreviewData | null | undefined => loadPreviews().get(url);

export function rememberLinkPreview(url: string, preview: LinkPreviewData | null): void {
  const known = loadPreviews();
  const [oldest] = known.keys();
  if (!known.has(url) && known.size >= MAX_PREVIEWS && oldest !== undefined) known.delete(oldest);
  known.set(url, preview);
  storeLocalValue(LINK_PREVIEW_CACHE_KEY, JSON.stringify([...known]));
}

/** The four texts of a preview that an answer or the device's storage holds. */
export function readLinkPreview(value: unknown): LinkPreviewData | null {
  if (!isRecord(value)) return null;
  const text = (key: string) => (typeof value[key] === 'string' && value[key] ? value[key] : undefined);
  return {
    siteName: text('siteName'),
    title: text('title'),
    description: text('description'),
    image: text('image'),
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
