/** Loads the map service's script, and describes the parts of it that the app uses. */

import { MAP_SCRIPT_ORIGIN, MAP_SERVICE_API_KEY } from '../config';
import type { FoundPlaces } from './address-details';

/**
 * Latitude first, the reverse of the order that the map links and the geocoder request write into
 * their text.
 */
export type MapPoint = readonly [lat: number, lng: number];

export interface MapScript {
  ready: (callback: () => void) => unknown;
  Map: new (
    surface: HTMLElement,
    state: { center: MapPoint; zoom: number; controls: [] },
    options: { suppressMapOpenBlock: boolean },
  ) => MapView;
  Placemark: new (point: MapPoint, properties: object, options: { preset: string; hasBalloon: boolean }) => Placemark;
  geocode: (point: MapPoint, options: { results: number }) => PromiseLike<FoundPlaces>;
}

export interface MapView {
  geoObjects: { add: (placemark: Placemark) => unknown };
  setCenter: (point: MapPoint) => unknown;
  destroy: () => void;
}

export interface Placemark {
  geometry: { setCoordinates: (point: MapPoint) => unknown };
  events: { add: (event: 'click', listener: () => void) => unknown };
}

const TIME_LIMIT_MS = 15_000;

/**
 * Holds the promise and not the script, so a map that asks during the download joins the attempt
 * under way.
 */
let loading: Promise<MapScript> | undefined;

/** All maps of the page share one script. After a failure, the next map tries again. */
export function loadMapScript(): Promise<MapScript> {
  // The limit covers both the download and the wait for `ready`. A rejected promise must not stay
  // stored, or later maps would get the same old failure. The error is thrown on so that the
  // present callers see it too.
  loading ??= withinTime(loadAndWait(), TIME_LIMIT_MS, 'maps_timeout').catch((error: unknown) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

/** Fails with this text when the work takes longer than the limit. */
export async function withinTime<T>(work: Promise<T>, limitMs: number, text: string): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error(text)), limitMs);
  });
  // The race does not cancel the work; it only stops waiting for it. The timer is cleared on
  // success and on failure, so none is left running.
  return Promise.race([work, limit]).finally(() => clearTimeout(timer));
}

const readScript = (): MapScript | undefined => (window as { ymaps?: MapScript }).ymaps;

async function loadAndWait(): Promise<MapScript> {
  // The global can exist already, for example when an earlier attempt ran out of time while
  // waiting for `ready`. Then no second element is added.
  if (!readScript()) await addScript();
  const script = readScript();
  if (!script) throw new Error('maps_unavailable');
  await new Promise<void>((resolve) => {
    script.ready(() => resolve());
  });
  return script;
}

function addScript(): Promise<void> {
  // Thrown before any promise exists, but the caller is async, so it still becomes a rejection.
  if (!MAP_SERVICE_API_KEY) throw new Error('maps_unavailable');
  const element = document.createElement('script');
  element.src = `${MAP_SCRIPT_ORIGIN}/2.1/?${new URLSearchParams({ lang: 'ru_RU', apikey: MAP_SERVICE_API_KEY })}`;
  element.async = true;
  element.referrerPolicy = 'origin';
  return new Promise((resolve, reject) => {
    element.addEventListener('load', () => resolve());
    element.addEventListener('error', () => {
      // Without this, each new attempt after a failure would leave another dead element in the
      // head.
      element.remove();
      reject(new Error('maps_unavailable'));
    });
    document.head.append(element);
  });
}
