/*
 * Shows the joins of a period twice: as a chart by day from the report, and as a folded list of
 * people from the paged members. The two come from separate requests, so the list may hold only
 * the first pages while the chart covers what the report returned. The permission to see IP
 * addresses comes with the report and is handed to each row.
 */
import { NextPageBtn } from '../../ui/controls/NextPageBtn';
import { JoinsChart } from './JoinsChart';
import { type ChannelStatisticsReport, formatStatDateTime, type StatisticsMemberEntry } from './statistics-api';
import { StatisticsPersonButton } from './StatisticsPersonButton';
import type { StatisticsList } from './use-channel-statistics';
import styles from './Statistics.module.css';

interface StatisticsMembersProps {
  report: ChannelStatisticsReport;
  /**
   * The pages loaded so far, already joined into one array. Its button for the next page is
   * disabled while any statistics of the channel load.
   */
  members: StatisticsList<StatisticsMemberEntry>;
  isLoading: boolean;
  onOpenUserProfile?: (userId: string) => void;
}

/** The people who joined the channel in the period, with the dates. */
export function StatisticsMembers({ report, members, isLoading, onOpenUserProfile }: StatisticsMembersProps) {
  return (
    <>
      <p className={styles.muted}>Последние вступления за выбранный период.</p>
      {report.joins.length > 0 && <JoinsChart joins={report.joins} />}
      <details className={styles.details}>
        <summary>Подписчики и даты вступления</summary>
        {members.data?.length === 0 && <p className={styles.muted}>За этот период присоединений нет.</p>}
        <ul className={styles.entries}>
          {members.data?.map((member) => (
            <li key={member.id}>
              <StatisticsPersonButton person={member} onOpenUserProfile={onOpenUserProfile} />
              <MemberFacts member={member} canSeeIp={report.canSeeIp} />
            </li>
          ))}
        </ul>
        <NextPageBtn list={members} label="Ещё подписчики" disabled={isLoading} />
      </details>
    </>
  );
}

function MemberFacts({ member, canSeeIp }: { member: StatisticsMemberEntry; canSeeIp: boolean }) {
  // Empty parts of the place are dropped before joining, so a country without a city gives just
  // the country, with no stray dot. With both empty, the fallback phrase is shown. The IP address
  // needs both the permission and a value.
  const { joinedAt, isSubscribed, country, city, ip, locationAt } = member;
  return (
    <div className={styles.facts}>
      <p>
        Вступил: {formatStatDateTime(joinedAt)} · {isSubscribed ? 'Подписан' : 'Не подписан'}
      </p>
      <p>{[country, city].filter(Boolean).join(' · ') || 'География не определена'}</p>
      {canSeeIp && ip && <p>IP последнего подключения: {ip}</p>}
      {locationAt && <p>Данные подключения: {formatStatDateTime(locationAt)}</p>}
    </div>
  );
}
