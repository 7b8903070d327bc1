/*
 * Loads one audience of one post and lists its people, each with a line about what they did and
 * when. The kind of the target decides the heading, the explanation and the wording of that line.
 * The rows come from usePostAudience, and further pages are requested through the button at the
 * end.
 */
import { NextPageBtn } from '../../ui/controls/NextPageBtn';
import { QueryNotice } from '../../ui/controls/Notice';
import { type AudienceTarget, formatStatDateTime, type PostAudienceEntry } from './statistics-api';
import { StatisticsPersonButton } from './StatisticsPersonButton';
import { usePostAudience } from './use-channel-statistics';
import styles from './Statistics.module.css';

export interface PostAudienceProps {
  chatId: string;
  /**
   * Names both the post and which of its two audiences to show.
   */
  target: AudienceTarget;
  /** Whether other statistics are loading. */
  isLoading: boolean;
  onOpenUserProfile?: (userId: string) => void;
}

/** The people who have seen a post, or those who have reacted to it. */
export function PostAudience({ chatId, target, isLoading, onOpenUserProfile }: PostAudienceProps) {
  // These errors are not part of the result of useChannelStatistics, so the notice for them is
  // shown here. It appears only while there is no data at all.
  const audience = usePostAudience(chatId, target);
  const isViews = target.kind === 'views';
  return (
    <div className={styles.audience}>
      <h4>{isViews ? 'Учтённые просмотры' : 'Реакции'}</h4>
      {isViews && <p className={styles.muted}>{ABOUT_VIEWERS}</p>}
      {!audience.data && <QueryNotice query={audience} loading="Загружаем…" failure="Не удалось загрузить аудиторию" />}
      {audience.data?.length === 0 && <p className={styles.muted}>Пока нет доступных записей.</p>}
      <ul className={styles.entries}>
        {audience.data?.map((entry) => (
          <li key={entry.userId}>
            <StatisticsPersonButton person={entry} onOpenUserProfile={onOpenUserProfile} />
            <p className={styles.facts}>
              {describeDeed(entry, isViews)} · {formatStatDateTime(entry.at)}
            </p>
          </li>
        ))}
      </ul>
      <NextPageBtn list={audience} label="Показать ещё" disabled={isLoading} />
    </div>
  );
}

const ABOUT_VIEWERS =
  'Показаны пользователи с включёнными отметками чтения. Дата относится к последнему учтённому просмотру.';

/**
 * For reactions, the text from the service is shown as it came, and the feed flag is ignored. For
 * views, the flag chooses between two fixed phrases.
 */
function describeDeed({ reactions, openedInFeed }: PostAudienceEntry, isViews: boolean): string {
  if (!isViews) return reactions;
  return openedInFeed ? 'Открыл в ленте' : 'Посмотрел в канале';
}
