import { useEffect, useEffectEvent, useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { messageOf } from '../../core/api/api-errors';
import {
  type AudienceTarget,
  formatStatDateTime,
  getPostAudience,
  type PostAudienceEntry,
  type StatisticsPage,
} from './statistics-api';
import { StatisticsPersonButton } from './StatisticsPersonButton';
import { joinPages } from './use-channel-statistics';
import styles from './Statistics.module.css';

export interface PostAudienceProps {
  chatId: string;
  target: AudienceTarget;
  /** Another list of the statistics is getting its next page. */
  isPaging: boolean;
  loadPage: (load: () => Promise<void>) => void;
  showError: (message: string | null) => void;
  onOpenUserProfile?: (userId: string) => void;
}

/** The people who have seen a post, or those who have reacted to it. */
export function PostAudience({ chatId, target, isPaging, loadPage, showError, onOpenUserProfile }: PostAudienceProps) {
  const [page, setPage] = useState<StatisticsPage<PostAudienceEntry> | null>(null);
  const isViews = target.kind === 'views';
  const tellError = useEffectEvent(showError);

  useEffect(() => {
    let isOpen = true;
    const load = async () => {
      try {
        const first = await getPostAudience(chatId, target);
        if (isOpen) setPage(first);
      } catch (error) {
        if (!isOpen) return;
        setPage({ items: [] });
        tellError(messageOf(error, 'Не удалось загрузить аудиторию'));
      }
    };
    void load();
    return () => {
      isOpen = false;
    };
  }, [chatId, target]);

  const handleMore = () =>
    loadPage(async () => {
      const next = await getPostAudience(chatId, target, page?.nextCursor);
      setPage((shown) => shown && joinPages(shown, next));
    });

  return (
    <div className={styles.audience}>
      <h4>{isViews ? 'Учтённые просмотры' : 'Реакции'}</h4>
      {isViews && <p className={styles.muted}>{ABOUT_VIEWERS}</p>}
      {!page && <p className={styles.muted}>Загружаем…</p>}
      {page?.items.length === 0 && <p className={styles.muted}>Пока нет доступных записей.</p>}
      <ul className={styles.entries}>
        {page?.items.map((entry) => (
          <li key={entry.userId}>
            <StatisticsPersonButton person={entry} onOpenUserProfile={onOpenUserProfile} />
            <p className={styles.facts}>
              {describeDeed(entry, isViews)} · {formatStatDateTime(entry.at)}
            </p>
          </li>
        ))}
      </ul>
      {page?.nextCursor && (
        <Btn variant="soft" size="sm" disabled={isPaging} onClick={handleMore}>
          Показать ещё
        </Btn>
      )}
    </div>
  );
}

const ABOUT_VIEWERS =
  'Показаны пользователи с включёнными отметками чтения. Дата относится к последнему учтённому просмотру.';

function describeDeed({ reactions, openedInFeed }: PostAudienceEntry, isViews: boolean): string {
  if (!isViews) return reactions;
  return openedInFeed ? 'Открыл в ленте' : 'Посмотрел в канале';
}
