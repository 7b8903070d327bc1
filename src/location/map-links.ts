import { MAP_ORIGIN } from '../config';

const ZOOM = 16;

/** A page with a map that has a pin at a point. */
export function buildMapLink(lat: number, lng: number): string {
  // The map service wants the longitude first.
  const point = encodeURIComponent(`${lng},${lat}`);
  return `${MAP_ORIGIN}/maps/?ll=${point}&z=${ZOOM}&pt=${point}`;
}
