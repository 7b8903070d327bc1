import { cn } from '../ui/cn';
import { IconBtn } from '../ui/controls/IconBtn';
import { MapStandIn, type PointLook } from './MapStandIn';
import { useDrawnMap } from './use-drawn-map';
import { type PointAddress, usePointAddress } from './use-point-address';
import styles from './YandexLocationMap.module.css';

interface YandexLocationMapProps {
  lat: number;
  lng: number;
  /** The name for screen readers. */
  title?: string;
  look?: PointLook;
}

/** A movable map with one point and its address. It fills its container. */
export function YandexLocationMap({
  lat,
  lng,
  title = 'Местоположение на Яндекс Картах',
  look = 'still',
}: YandexLocationMapProps) {
  // The surface element is rendered with or without a map, so the ref already has its element
  // before drawing.
  const { surface, map } = useDrawnMap(lat, lng);
  const address = usePointAddress(lat, lng, map);
  return (
    <div className={styles.map}>
      {!map && <MapStandIn lat={lat} lng={lng} title={title} look={look} />}
      <div ref={surface} role="region" aria-label={title} className={cn(styles.surface, map && styles.drawn)} />
      {address.isAvailable && !address.shown && (
        <button type="button" className={styles.ask} disabled={address.isLoading} onClick={() => void address.show()}>
          Адрес точки
        </button>
      )}
      <div aria-live="polite">{address.shown && <AddressPanel {...address.shown} onClose={address.close} />}</div>
    </div>
  );
}

/**
 * A precision of null adds no note, just as "exact" does. Any other value marks the address as the
 * nearest one.
 */
function AddressPanel({ address, postalCode, precision, point, onClose }: PointAddress & { onClose: () => void }) {
  return (
    <section className={styles.address} aria-label="Адрес выбранной точки">
      <header className={styles.head}>
        <b>Адрес выбранной точки</b>
        <IconBtn icon="close" size={16} title="Закрыть адрес" onClick={onClose} />
      </header>
      <p>{address}</p>
      <p className={styles.small}>Почтовый индекс: {postalCode ?? 'нет данных'}</p>
      {precision && precision !== 'exact' && <p className={styles.small}>Ближайший адрес по данным карты</p>}
      <p className={styles.small}>{point.map((degrees) => degrees.toFixed(6)).join(', ')}</p>
    </section>
  );
}
