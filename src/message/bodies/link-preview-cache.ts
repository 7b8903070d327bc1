/** Remembers the cards of links on this device. */

import { isRecord } from '../../core/text/values';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';

/** A page's description of itself. */
export interface LinkPreviewData {
  siteName?: string;
  title?: string;
  description?: string;
  image?: string;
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
