/*
 * Finds the address of a point once its map is drawn, and shows it on request. A first lookup runs
 * unseen when the map appears and decides whether the address is offered at all. A press on the
 * pin or a call of `show` then reuses that answer, or asks again if the point has moved. A counter
 * raised by `show`, `close` and the effect's cleanup makes late answers to `show` void.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { MAP_SERVICE_API_KEY } from '../config';
import { isNativeApp } from '../platform/app-kind';
import { type AddressDetails, parseAddressDetails } from './address-details';
import { type MapPoint, type MapScript, withinTime } from './map-script';
import type { DrawnMap } from './use-drawn-map';

const TIME_LIMIT_MS = 12_000;

export interface PointAddress extends AddressDetails {
  point: MapPoint;
}

/** The address of a point. It is requested once, when the map is ready. The user can show it only if there is one. */
export function usePointAddress(lat: number, lng: number, map: DrawnMap | null) {
  const [isAvailable, setAvailable] = useState(false);
  const [isLoading, setLoading] = useState(false);
  const [shown, setShown] = useState<PointAddress | null>(null);
  const known = useRef<PointAddress>(null);
  /** Only the latest request may change the screen. */
  const lastRequest = useRef(0);

  const lookUp = async (): Promise<PointAddress> => {
    const point = [lat, lng] as const;
    // The answer is kept with its point, so a live position that has moved by any amount no longer
    // matches and is looked up anew.
    if (known.current?.point[0] === lat && known.current.point[1] === lng) return known.current;
    if (!map) throw new Error('maps_unavailable');
    const details = await withinTime(askFor(point, map.script), TIME_LIMIT_MS, 'geocode_timeout');
    if (!details.address) throw new Error('address_unavailable');
    return { ...details, point };
  };

  const close = () => {
    lastRequest.current += 1;
    setShown(null);
    setLoading(false);
  };
  const show = async () => {
    if (!map || !isAvailable) return;
    close();
    // Read after `close` has raised it. If `show` holds 1 and the user closes the address, the
    // counter becomes 2 and the answer to 1 is dropped.
    const request = lastRequest.current;
    setLoading(true);
    const address = await lookUp().catch(() => null);
    if (request !== lastRequest.current) return;
    known.current = address ?? known.current;
    setShown(address);
    // A failed lookup withdraws the offer as well, and `show` then returns early.
    setAvailable(address !== null);
    setLoading(false);
  };

  // Effect events see the latest coordinates without being dependencies, so a moving point does
  // not start a lookup with every step.
  const lookUpFirst = useEffectEvent(lookUp);
  const handlePress = useEffectEvent(() => void show());
  useEffect(() => {
    if (!map) return undefined;
    let isGone = false;
    map.placemark.events.add('click', () => handlePress());
    lookUpFirst()
      .then((address) => {
        if (isGone) return;
        known.current = address;
        setAvailable(true);
      })
      .catch(() => {
        // Without an address, there is no button for it.
      });
    return () => {
      isGone = true;
      known.current = null;
      lastRequest.current += 1;
    };
  }, [map]);

  return { isAvailable, isLoading, shown, show, close };
}

async function askFor(point: MapPoint, script: MapScript): Promise<AddressDetails> {
  if (!isNativeApp()) return parseAddressDetails(await script.geocode(point, { results: 1 }));
  const { nativeYandexAddress } = await import('./native-address');
  return nativeYandexAddress(point, MAP_SERVICE_API_KEY);
}
