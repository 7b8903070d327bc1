import { MAP_ORIGIN } from '../config';
import { openExternalUrl, openNativeMap } from '../platform/browser/external-links';

const ZOOM = 16;

/** The map service expects the longitude first. */
const pointOf = (lat: number, lng: number): string => encodeURIComponent(`${lng},${lat}`);

/** The address of a map page with a pin at a point. */
export function buildMapLink(lat: number, lng: number): string {
  const point = pointOf(lat, lng);
  return `${MAP_ORIGIN}/maps/?ll=${point}&z=${ZOOM}&pt=${point}`;
}

/** The address of a small map page that can be embedded in the app. */
export function buildMapWidgetLink(lat: number, lng: number): string {
  const point = pointOf(lat, lng);
  return `${MAP_ORIGIN}/map-widget/v1/?ll=${point}&z=${ZOOM}&pt=${point},pm2blm&size=small`;
}

/** Opens a point in the phone's map app, or else on the map service's page. */
export async function openMapAt(lat: number, lng: number, title: string): Promise<void> {
  const isShown = await openNativeMap(lat, lng, title).catch(() => false);
  if (!isShown) await openExternalUrl(buildMapLink(lat, lng));
}
