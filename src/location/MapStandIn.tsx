import { useEffect, useState } from 'react';
import { MAP_ORIGIN } from '../config';
import { onReturn } from '../core/on-return';
import { handleExternalLinkClick } from '../platform/browser/external-links';
import { cn } from '../ui/cn';
import { buildMapLink, buildMapWidgetLink } from './map-links';
import styles from './MapStandIn.module.css';

/** A place is "still". A live position is "live" while it is up to date, and "off" after that. */
export type PointLook = 'live' | 'still' | 'off';

interface MapStandInProps {
  lat: number;
  lng: number;
  title: string;
  look: PointLook;
}

/** Replaces a map that cannot be drawn: by the map service's small page, or else by the point alone. */
export function MapStandIn({ lat, lng, title, look }: MapStandInProps) {
  const hasPages = useMapPages();
  if (hasPages) {
    return (
      <iframe
        title={title}
        src={buildMapWidgetLink(lat, lng)}
        loading="lazy"
        referrerPolicy="origin"
        className={styles.page}
      />
    );
  }
  const link = buildMapLink(lat, lng);
  return (
    <div className={styles.plain}>
      <span className={cn(styles.point, styles[look])} />
      <a
        href={link}
        target="_blank"
        rel="noopener noreferrer"
        title="Открыть на карте"
        className={styles.link}
        onClick={(event) => handleExternalLinkClick(event, link)}
      >
        {formatPoint(lat, lng)}
      </a>
    </div>
  );
}

export const formatPoint = (lat: number, lng: number): string => `${lat.toFixed(5)}, ${lng.toFixed(5)}`;

/**
 * Whether the pages of the map service are available. A frame cannot report this, and would show the browser's error
 * page.
 */
function useMapPages(): boolean {
  const [areThere, setThere] = useState(false);
  useEffect(() => {
    let isGone = false;
    const look = () => {
      void reachMapPages().then((isReached) => {
        if (!isGone) setThere((wereThere) => wereThere || isReached);
      });
    };
    const handleOffline = () => setThere(false);
    const stopListening = onReturn(look);
    window.addEventListener('offline', handleOffline);
    look();
    return () => {
      isGone = true;
      stopListening();
      window.removeEventListener('offline', handleOffline);
    };
  }, []);
  return areThere;
}

const TIME_LIMIT_MS = 10_000;

let reaching: Promise<boolean> | undefined;

/** All maps on screen share one check. */
function reachMapPages(): Promise<boolean> {
  const signal = AbortSignal.timeout(TIME_LIMIT_MS);
  reaching ??= fetch(`${MAP_ORIGIN}/map-widget/v1/`, { mode: 'no-cors', credentials: 'omit', signal })
    .then(
      // Other hosts hide their answer. The app's own host shows that it has no maps.
      ({ type, ok }) => type === 'opaque' || ok,
      () => false,
    )
    .finally(() => {
      reaching = undefined;
    });
  return reaching;
}
