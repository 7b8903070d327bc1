/*
 * Draws the audience as a list of places with bars, by country or by city depending on `field`.
 * `shareByPlace` turns the rows into counts and percentages, and this component only cuts the list
 * and formats it.
 */
import { type PlaceField, shareByPlace } from './audience-places';
import { type AudiencePlace, formatStatNumber } from './statistics-api';
import styles from './AudienceGeoChart.module.css';

/**
 * With 15 places, 12 rows are shown and a note gives both numbers. The rows keep the order of
 * `shareByPlace`, so the note's "largest" relies on that order.
 */
const MAX_SHOWN = 12;

/** The locations of the subscribers. The length of each bar shows the share of the place. */
export function AudienceGeoChart({ rows, field }: { rows: readonly AudiencePlace[]; field: PlaceField }) {
  const shares = shareByPlace(rows, field);
  // Covers an empty list as well as places whose counts are all zero.
  if (!shares.some(({ count }) => count > 0)) return <p className={styles.note}>Пока нет данных о географии.</p>;
  return (
    <>
      <ul className={styles.chart} aria-label={field === 'country' ? 'Аудитория по странам' : 'Аудитория по городам'}>
        {shares.slice(0, MAX_SHOWN).map(({ place, count, percent }) => (
          <li key={place} className={styles.row}>
            <span className={styles.place}>{place}</span>
            <span className={styles.figures}>
              {formatStatNumber(count)} · {Math.round(percent)}%
            </span>
            <svg className={styles.bar} aria-hidden="true">
              <rect width="100%" height="100%" className={styles.track} />
              <rect width={`${percent}%`} height="100%" className={styles.share} />
            </svg>
          </li>
        ))}
      </ul>
      {shares.length > MAX_SHOWN && (
        <p className={styles.note}>
          Показаны {MAX_SHOWN} крупнейших регионов из {shares.length}.
        </p>
      )}
    </>
  );
}
