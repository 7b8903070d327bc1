/*
 * Draws replacements for outside resources as inline SVG: a map page, one icon for sites, and
 * badges by file name. The map route turns the query into coordinates for mapPage, while both
 * image routes wrap their shapes in a group that shares the LINE attributes. No data is kept
 * between requests.
 */
import type { FastifyInstance } from 'fastify';
import { readText } from '../http/read.ts';

/**
 * Set on the group around a drawing, so its paths inherit these attributes and carry just their
 * shape. The stroke colour is added separately.
 */
const LINE = 'fill="none" stroke-linecap="round" stroke-linejoin="round" stroke-width="2"';

/** The staff badges of the profile host, in a size of 24 by 24. */
const BADGES: Record<string, [color: string, drawing: string]> = {
  'business-bag': ['#803bd5', '<path d="M4 8h16v11H4zM9 8V5h6v3M4 13h16"/>'],
  admin: ['#ff2525', '<path d="M12 3l7 3v5c0 5-3 8-7 10-4-2-7-5-7-10V6zM9 12l2 2 4-4"/>'],
  moderator: ['#0075ff', '<path d="M6 21h12M14 4l6 6M9 9l6 6M11 7l6 6-3 3-6-6zM10 13l-6 6"/>'],
  tester: ['#00a500', '<path d="M9 3h6M10 3v6l-5 9c-1 2 0 3 2 3h10c2 0 3-1 2-3l-5-9V3M8 15h8"/>'],
  developer: ['#ff7700', '<path d="M8 7l-5 5 5 5M16 7l5 5-5 5M14 4l-4 16"/>'],
};

/** Other sites that the client shows or opens: maps, site icons and the badges of the profile host. */
export function serveOutside(app: FastifyInstance): void {
  for (const path of ['/map-widget/v1/', '/maps/']) {
    app.get(path, async (request, reply) => {
      // The longitude comes first in pt, but mapPage takes the latitude first. "37.6,55.75" gives
      // lng 37.6 and lat 55.75. An empty pt gives NaN for lng and leaves lat undefined.
      const [lng, lat] = readText((request.query as Record<string, unknown>).pt)
        .split(',')
        .map(Number.parseFloat);
      // The page needs nothing but its inline styles, so all other loading is off, and only pages
      // of the same origin may frame it.
      return reply
        .type('text/html; charset=utf-8')
        .header('Content-Security-Policy', "default-src 'none'; style-src 'unsafe-inline'; frame-ancestors 'self'")
        .send(mapPage(lat, lng));
    });
  }

  // All sites have the same icon here.
  app.get('/site-icons', async (_request, reply) =>
    reply
      .type('image/svg+xml')
      .send(
        `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24"><g stroke="#0075ff" ${LINE}><circle cx="12" cy="12" r="9"/><path d="M3 12h18M12 3c3 3 4 6 4 9s-1 6-4 9c-3-3-4-6-4-9s1-6 4-9"/></g></svg>`,
      ),
  );

  app.get('/images/icons/:file', async (request, reply) => {
    const { file } = request.params as { file: string };
    // "tester.svg" and "tester" lead to the same badge.
    const name = file.replace(/\.svg$/, '');
    // An unknown or inherited name falls back to the empty list, which leaves drawing undefined
    // and ends in the not-found answer.
    const [color, drawing] = (Object.hasOwn(BADGES, name) && BADGES[name]) || [];
    if (!drawing) return reply.callNotFound();
    return reply
      .type('image/svg+xml')
      .send(
        `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24"><g stroke="${color}" ${LINE}>${drawing}</g></svg>`,
      );
  });
}

/** Draws a map. Every place is at the same river. */
function mapPage(lat = 0, lng = 0): string {
  // One test covers both numbers, because NaN or Infinity in either makes the sum not finite. The
  // defaults replace undefined but not NaN: a missing pt prints no place, while "37.6" alone
  // prints "0.00000, 37.60000".
  const place = Number.isFinite(lat + lng) ? `${lat.toFixed(5)}, ${lng.toFixed(5)}` : '';
  // "slice" fills the window and crops what sticks out, but keeps the middle of the drawing in
  // place. The tip of the pin is at 160, 80, the centre of the 320 by 160 box, so it stays in the
  // middle at any window shape.
  return `<!doctype html><html lang="ru"><meta charset="utf-8"><title>Карта</title><style>
  body { margin: 0; height: 100vh; overflow: hidden; font: 11px system-ui, sans-serif; color: #5a6178 }
  svg { width: 100%; height: 100%; display: block } p { position: fixed; left: 6px; bottom: 4px; margin: 0; padding: 1px 6px; border-radius: 6px; background: #ffffffd9 }
</style><svg viewBox="0 0 320 160" preserveAspectRatio="xMidYMid slice" role="img" aria-label="Карта">
<path fill="#e9edf2" d="M0 0h320v160H0z"/><path fill="#bfe0f5" d="M-10 120c60-30 90 10 150-14s80-60 190-50v120H-10z"/>
<g fill="#cfe8cf"><path d="M20 10h70l10 44-66 14zM236 88l70-10 20 40-66 26z"/></g>
<path fill="none" stroke="#fff" stroke-width="8" d="M-10 70l130-26 60-60M110 46l40 60M180 0l30 46 120-18M210 46l-20 50"/>
<path fill="none" stroke="#ffd98a" stroke-width="6" d="M-10 92c60-6 90-20 140-34s110-30 200-70"/>
<g fill="#dde2ea"><path d="M120 14h24v16h-24zM222 12h34v14h-34zM226 56h26v14h-26zM16 78h30v10H16z"/></g>
<circle cx="160" cy="80" r="21" fill="#0075ff" opacity=".25"/><path fill="#0075ff" stroke="#fff" stroke-width="2" d="M160 80c-6-8-9-12-9-17a9 9 0 0 1 18 0c0 5-3 9-9 17z"/><circle cx="160" cy="63" r="3" fill="#fff"/>
</svg><p>Учебная карта ${place}</p></html>`;
}
