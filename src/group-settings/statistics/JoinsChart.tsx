import type { ChannelStatisticsReport } from './statistics-api';
import styles from './JoinsChart.module.css';

const MAX_HEIGHT = 80;
const MIN_HEIGHT = 3;
/** A date without a time is formatted in UTC. In a local time zone it could become the previous day. */
const DAY = new Intl.DateTimeFormat('ru-RU', { day: 'numeric', month: 'short', timeZone: 'UTC' });
const FULL_DAY = new Intl.DateTimeFormat('ru-RU', { timeZone: 'UTC' });

/** The number of new members for each day. */
export function JoinsChart({ joins }: Pick<ChannelStatisticsReport, 'joins'>) {
  const largest = Math.max(1, ...joins.map(({ count }) => count));
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- so that the keyboard can scroll it
    <ul ref={showNewest} tabIndex={0} aria-label="Присоединения по дням" className={styles.chart}>
      {joins.map(({ day, count }) => {
        const height = Math.max(MIN_HEIGHT, (count / largest) * MAX_HEIGHT);
        return (
          <li key={day} className={styles.column} title={`${formatDay(day, FULL_DAY)}: ${count}`}>
            <b>{count}</b>
            <svg height={height} className={styles.bar} aria-hidden="true">
              {/* The bar is taller than its frame, so that the lower rounded corners are cut off. */}
              <rect width="100%" height={height + MAX_HEIGHT} rx={Math.min(4, height)} />
            </svg>
            <span className={styles.day}>{formatDay(day, DAY)}</span>
          </li>
        );
      })}
    </ul>
  );
}

/** A long period is wider than the screen, so the chart starts at its latest days. */
function showNewest(chart: HTMLElement | null): void {
  if (chart) chart.scrollLeft = chart.scrollWidth;
}

function formatDay(day: string, format: Intl.DateTimeFormat): string {
  const date = new Date(day);
  return Number.isNaN(date.getTime()) ? day : format.format(date);
}
