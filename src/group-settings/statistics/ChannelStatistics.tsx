/*
 * Holds the chosen period and passes it to useChannelStatistics, whose three results feed the
 * sections below the toolbar. Until the report, the members and the posts have all arrived, a
 * notice stands in for the sections. The report is a single answer that supplies the overview, the
 * joins, the geography and the footnote, while members and posts are paged lists handed on to
 * their own components. The loading flag covers the whole channel, so one running request disables
 * the refresh button, and the lists receive the same flag.
 */
import { type ReactNode, useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { Card } from '../../ui/controls/Card';
import { QueryNotice } from '../../ui/controls/Notice';
import { Select } from '../../ui/controls/Select';
import type { IconName } from '../../ui/look/TCIcon';
import { AudienceGeoChart } from './AudienceGeoChart';
import type { PlaceField } from './audience-places';
import {
  type AudiencePlace,
  type ChannelStatisticsReport,
  formatStatDateTime,
  formatStatNumber,
} from './statistics-api';
import { StatisticsMembers } from './StatisticsMembers';
import { StatisticsPosts } from './StatisticsPosts';
import { refreshStatistics, useChannelStatistics, useIsLoadingStatistics } from './use-channel-statistics';
import styles from './Statistics.module.css';

interface ChannelStatisticsProps {
  /**
   * Passed down through both lists to the person buttons. Without it those buttons still show but
   * do nothing when pressed.
   */
  chatId: string;
  onOpenUserProfile?: (userId: string) => void;
}

/** The statistics of a channel for a period: subscribers, their locations, and the reach of the posts. */
export function ChannelStatistics({ chatId, onOpenUserProfile }: ChannelStatisticsProps) {
  // The length in days, where the start value must be one of PERIODS for the select to show it. A
  // select reports its value as text, so the handler turns "7" back into 7. The period is also the
  // key of StatisticsPosts, so a change of period closes an open audience.
  const [days, setDays] = useState(30);
  const { report, members, posts, error } = useChannelStatistics(chatId, days);
  const isLoading = useIsLoadingStatistics(chatId);
  // Serves both the toolbar button and the retry of the notice. It covers the whole channel, not
  // just the query that failed.
  const refresh = () => refreshStatistics(chatId);
  // An empty list counts as loaded, because an empty array is truthy. After a failed refresh the
  // earlier data is still there, so the error notice and the old figures are shown together.
  const isComplete = report.data && members.data && posts.data;
  return (
    <>
      <div className={styles.toolbar}>
        <Select label="Период" value={days} onChange={(event) => setDays(Number(event.target.value))}>
          {PERIODS.map(([length, label]) => (
            <option key={length} value={length}>
              {label}
            </option>
          ))}
        </Select>
        <Btn variant="ghost" size="sm" icon="refresh" disabled={isLoading} onClick={() => void refresh()}>
          Обновить
        </Btn>
      </div>
      {(error || !isComplete) && (
        <Card>
          <QueryNotice
            query={{ error, refetch: refresh }}
            loading="Загружаем статистику…"
            failure="Не удалось загрузить статистику"
          />
        </Card>
      )}
      {isComplete && (
        <>
          <Part title="Обзор">
            <Overview summary={report.data.summary} />
          </Part>
          <Part title="Присоединения" icon="users">
            <StatisticsMembers
              report={report.data}
              members={members}
              isLoading={isLoading}
              onOpenUserProfile={onOpenUserProfile}
            />
          </Part>
          <Part title="География подписчиков" icon="globe">
            <Geography rows={report.data.geography} />
          </Part>
          <Part title="Публикации" icon="doc">
            <StatisticsPosts
              key={days}
              chatId={chatId}
              posts={posts}
              isLoading={isLoading}
              onOpenUserProfile={onOpenUserProfile}
            />
          </Part>
          <p className={styles.footnote}>Обновлено: {formatStatDateTime(report.data.generatedAt)}</p>
        </>
      )}
    </>
  );
}

/**
 * Pairs of the number of days sent with the requests and the label in the select. The number is
 * also the React key, so each must appear once.
 */
const PERIODS = [
  [7, '7 дней'],
  [30, '30 дней'],
  [90, '90 дней'],
  [0, 'Всё время'],
] as const;

function Part({ title, icon, children }: { title: string; icon?: IconName; children: ReactNode }) {
  return (
    <Card title={title} icon={icon}>
      <div className={styles.part}>{children}</div>
    </Card>
  );
}

/**
 * The labels double as React keys, so two tiles must not share one.
 */
function Overview({ summary }: Pick<ChannelStatisticsReport, 'summary'>) {
  const tiles = [
    ['Подписчики', summary.subscribers],
    ['Публикации', summary.posts],
    ['Реакции', summary.reactions],
    ['Участники реакций', summary.reactors],
  ] as const;
  return (
    <dl className={styles.tiles}>
      {tiles.map(([label, count]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{formatStatNumber(count)}</dd>
        </div>
      ))}
    </dl>
  );
}

function Geography({ rows }: { rows: readonly AudiencePlace[] }) {
  // Switching between countries and cities changes only how the chart is asked to group. The rows
  // stay the same, so no request is made here.
  const [field, setField] = useState<PlaceField>('country');
  const choices = [
    ['country', 'Страны'],
    ['city', 'Города'],
  ] as const;
  return (
    <>
      <p className={styles.muted}>По последнему подключению. VPN может менять регион.</p>
      <div role="group" aria-label="География" className={styles.buttons}>
        {choices.map(([choice, label]) => (
          <Btn
            key={choice}
            variant={choice === field ? 'soft' : 'ghost'}
            size="sm"
            aria-pressed={choice === field}
            onClick={() => setField(choice)}
          >
            {label}
          </Btn>
        ))}
      </div>
      <AudienceGeoChart rows={rows} field={field} />
    </>
  );
}
