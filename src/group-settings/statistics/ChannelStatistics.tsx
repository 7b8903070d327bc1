import { type ReactNode, useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { Card } from '../../ui/controls/Card';
import { Select } from '../../ui/controls/Select';
import type { IconName } from '../../ui/look/TCIcon';
import { AudienceGeoChart } from './AudienceGeoChart';
import type { PlaceField } from './audience-places';
import { RefusalNote } from '../../ui/RefusalNote';
import {
  type AudiencePlace,
  type ChannelStatisticsReport,
  formatStatDateTime,
  formatStatNumber,
} from './statistics-api';
import { StatisticsMembers } from './StatisticsMembers';
import { StatisticsPosts } from './StatisticsPosts';
import { useChannelStatistics } from './use-channel-statistics';
import styles from './Statistics.module.css';

export interface ChannelStatisticsProps {
  chatId: string;
  onOpenUserProfile?: (userId: string) => void;
}

/** How a channel fares over a period: subscribers, where they are, and what its posts have reached. */
export function ChannelStatistics({ chatId, onOpenUserProfile }: ChannelStatisticsProps) {
  const statistics = useChannelStatistics(chatId);
  const { days, setDays, refresh, isLoading, error, answer, isPaging, loadPage, showError } = statistics;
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
        <Btn variant="ghost" size="sm" icon="refresh" disabled={isLoading} onClick={refresh}>
          Обновить
        </Btn>
      </div>
      <RefusalNote refusal={error === null ? null : { message: error }} />
      {isLoading && (
        <p role="status" className={styles.footnote}>
          Загружаем статистику…
        </p>
      )}
      {!isLoading && answer && (
        <>
          <Part title="Обзор">
            <Overview summary={answer.report.summary} />
          </Part>
          <Part title="Присоединения" icon="users">
            <StatisticsMembers
              report={answer.report}
              members={answer.members}
              isPaging={isPaging}
              onLoadMore={() => void statistics.loadMoreMembers()}
              onOpenUserProfile={onOpenUserProfile}
            />
          </Part>
          <Part title="География подписчиков" icon="globe">
            <Geography rows={answer.report.geography} />
          </Part>
          <Part title="Публикации" icon="doc">
            <StatisticsPosts
              chatId={chatId}
              posts={answer.posts}
              isPaging={isPaging}
              loadPage={(load) => void loadPage(load)}
              showError={showError}
              onLoadMore={() => void statistics.loadMorePosts()}
              onOpenUserProfile={onOpenUserProfile}
            />
          </Part>
          <p className={styles.footnote}>Обновлено: {formatStatDateTime(answer.report.generatedAt)}</p>
        </>
      )}
    </>
  );
}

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
