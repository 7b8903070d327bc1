import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { loadMapScript, type MapScript, type MapView, type Placemark } from './map-script';

const ZOOM = 16;

export interface DrawnMap {
  script: MapScript;
  view: MapView;
  placemark: Placemark;
}

/**
 * Draws a map into the element of `surface`, and moves it with the point. Something else must be shown while `map` is
 * null. After a failure it stays null.
 */
export function useDrawnMap(lat: number, lng: number) {
  const surface = useRef<HTMLDivElement>(null);
  const [map, setMap] = useState<DrawnMap | null>(null);

  const draw = useEffectEvent((script: MapScript, element: HTMLElement): DrawnMap => {
    const point = [lat, lng] as const;
    const view = new script.Map(element, { center: point, zoom: ZOOM, controls: [] }, { suppressMapOpenBlock: true });
    const placemark = new script.Placemark(point, {}, { preset: 'islands#blueCircleDotIcon', hasBalloon: false });
    view.geoObjects.add(placemark);
    return { script, view, placemark };
  });

  useEffect(() => {
    let isGone = false;
    let drawn: DrawnMap | undefined;
    loadMapScript()
      .then((script) => {
        if (isGone || !surface.current) return;
        drawn = draw(script, surface.current);
        setMap(drawn);
      })
      .catch(() => {
        // The replacement for the map stays.
      });
    return () => {
      isGone = true;
      drawn?.view.destroy();
    };
  }, []);

  useEffect(() => {
    map?.placemark.geometry.setCoordinates([lat, lng]);
    map?.view.setCenter([lat, lng]);
  }, [map, lat, lng]);

  return { surface, map };
}
