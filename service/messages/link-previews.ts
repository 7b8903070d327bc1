/*
 * Answers preview requests for web pages from a stored table, and fetches the page when there is
 * no fresh entry. A fetched page is cut at a limit, decoded and searched for meta tags and a
 * title; the result or an error goes into the table with an end time. The same table tells whether
 * a picture address belongs to a known preview.
 */
import { fetchOutside } from '../http/fetch-outside.ts';
import { readText } from '../http/read.ts';
import type { PublicCall, Service } from '../service.ts';

const TIMEOUT_MS = 4000;
const MAX_PAGE_LENGTH = 512 * 1024;
const FRESH_MS = 24 * 3600_000;
/**
 * Failures are kept too, but for ten minutes instead of a day, so a page that was down is tried
 * again soon.
 */
const RETRY_MS = 10 * 60_000;
const MAX_KEPT = 2000;

interface LinkPreview {
  siteName?: string;
  title?: string;
  description?: string;
  image?: string;
  error?: string;
}

interface KeptPreview {
  preview: LinkPreview;
  until: number;
}

export const linkPreviews = (service: Service) => service.state.table<string, KeptPreview>('linkPreviews');

/** Whether a preview that was sent to a client contains this picture. */
export const isPreviewPicture = (service: Service, address: string): boolean =>
  [...linkPreviews(service).values()].some(({ preview }) => preview.image === address);

/** Previews of linked pages. The client requests them each time it shows a message, so they are stored. */
export function registerLinkPreviews(service: Service): void {
  const answer = async ({ query }: PublicCall) => {
    const url = readText(query.url, 4000);
    const kept = linkPreviews(service);
    const known = kept.get(url);
    if (known && known.until > Date.now()) return known.preview;

    // A timeout or an unknown charset also ends as an error preview, so the client gets an answer
    // instead of a failed request.
    const preview = await readPreview(url).catch(() => ({ error: 'Нет описания страницы' }));
    kept.delete(url); // moves the entry to the end, because the oldest one is deleted first
    kept.set(url, { preview, until: Date.now() + ('error' in preview ? RETRY_MS : FRESH_MS) });
    const oldest = kept.keys().next().value;
    // One call adds at most one entry, so removing one is enough to stay within the limit.
    if (kept.size > MAX_KEPT && oldest !== undefined) kept.delete(oldest);
    service.state.changed();
    return preview;
  };
  service.publicRoute('GET /api/og', answer, { base: 'host' });
  service.publicRoute('GET /og', answer);
}

async function readPreview(url: string): Promise<LinkPreview> {
  const page = await fetchOutside(url, { timeoutMs: TIMEOUT_MS, headers: { Accept: 'text/html' } });
  if (page.statusCode !== 200 || !/html/i.test(page.headers['content-type'] ?? '')) {
    // The body is not read, so the response has to be closed here.
    page.destroy();
    return { error: 'Нет описания страницы' };
  }
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of page) {
    chunks.push(chunk as Buffer);
    length += (chunk as Buffer).length;
    // The chunk that crosses the limit is still kept. Leaving the loop early also closes the
    // stream.
    if (length > MAX_PAGE_LENGTH) break;
  }
  const charset = /charset=["']?([\w-]+)/i.exec(page.headers['content-type'] ?? '')?.[1] ?? 'utf-8';
  return describePage(new TextDecoder(charset).decode(Buffer.concat(chunks)), url);
}

/** Reads the page's preview data, or else its title. */
export function describePage(html: string, url: string): LinkPreview {
  const metas = new Map<string, string>();
  for (const [tag] of html.matchAll(/<meta\s[^>]*>/gi)) {
    const name = attributeOf(tag, 'property') ?? attributeOf(tag, 'name');
    const content = attributeOf(tag, 'content');
    // The first tag with a name wins; later ones are ignored.
    if (name && content && !metas.has(name.toLowerCase())) metas.set(name.toLowerCase(), plain(content));
  }
  const image = metas.get('og:image') ?? metas.get('twitter:image');
  const title = metas.get('og:title') ?? plain(/<title[^>]*>([^<]*)/i.exec(html)?.[1] ?? '');
  if (!title) return { error: 'Нет описания страницы' };
  // The image address may be relative: /a.png is resolved against the page. One that cannot be
  // parsed is left out.
  return {
    siteName: metas.get('og:site_name') ?? new URL(url).hostname,
    title: title.slice(0, 300),
    description: (metas.get('og:description') ?? metas.get('description'))?.slice(0, 1000),
    ...(image && URL.canParse(image, url) && { image: new URL(image, url).href }),
  };
}

/**
 * Reads a quoted attribute value. The space required before the name keeps data-content from being
 * taken for content.
 */
const attributeOf = (tag: string, name: string) =>
  new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'i')
    .exec(tag)
    ?.slice(1)
    .find((value) => value !== undefined);

const ENTITIES: Record<string, string> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: ' ',
  laquo: '«',
  raquo: '»',
};

function plain(text: string): string {
  return text
    .replace(/&(?:#(\d+)|#x([\da-f]+)|(\w+));/gi, (entity, decimal?: string, hex?: string, name?: string) => {
      // The decimal form 65 and the hexadecimal form 41 both give the letter A. For a named entity
      // this is NaN and not used.
      const code = decimal ? Number(decimal) : Number.parseInt(hex ?? '', 16);
      if (name) return ENTITIES[name.toLowerCase()] ?? entity;
      // fromCodePoint throws above 0x10ffff, so such a number is dropped.
      return code <= 0x10ffff ? String.fromCodePoint(code) : '';
    })
    .replace(/\s+/g, ' ')
    .trim();
}
