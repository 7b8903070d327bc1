/*
 * Lists the posts with their figures and lets the user open the people behind them. The open
 * audience is a single state for the whole list, so at most one is open at a time. A press on a
 * button sets that state, and the matching post then mounts PostAudience, which loads its own
 * data. Nothing about an audience is requested from here before that press.
 */
import { useState } from 'react';
import { stripMarkdown } from '../../core/text/preview-text';
import { Btn } from '../../ui/controls/Btn';
import { NextPageBtn } from '../../ui/controls/NextPageBtn';
import { PostAudience, type PostAudienceProps } from './PostAudience';
import { type AudienceTarget, formatStatDateTime, formatStatNumber, type StatisticsPostEntry } from './statistics-api';
import type { StatisticsList } from './use-channel-statistics';
import styles from './Statistics.module.css';

/**
 * The target is left out because it is chosen here by a press. The other props are gathered as the
 * rest of the props and spread into PostAudience unchanged.
 */
interface StatisticsPostsProps extends Omit<PostAudienceProps, 'target'> {
  posts: StatisticsList<StatisticsPostEntry>;
}

/** The reach of each post of the period. */
export function StatisticsPosts({ posts, ...audience }: StatisticsPostsProps) {
  // Null means that no audience is open.
  const [target, setTarget] = useState<AudienceTarget | null>(null);
  // A second press on the same button closes the audience. With views of post 7 open, pressing
  // views again gives null, pressing reactions moves to the reactions of post 7, and pressing
  // views of post 8 closes post 7 and opens post 8.
  const handleToggle = ({ id, kind }: AudienceTarget) =>
    setTarget((open) => (open?.id === id && open.kind === kind ? null : { id, kind }));

  return (
    <>
      <details className={styles.details}>
        <summary>Как считаются просмотры</summary>
        <p className={styles.muted}>{ABOUT_VIEWS}</p>
      </details>
      {posts.data?.length === 0 && <p className={styles.muted}>За выбранный период постов нет.</p>}
      <ul className={styles.entries}>
        {posts.data?.map((post) => {
          // Undefined for every post but the open one, so both of their buttons stay unpressed. It
          // is also the key of PostAudience, so a switch from views to reactions mounts a new one.
          const openKind = target?.id === post.id ? target.kind : undefined;
          return (
            <li key={post.id} className={styles.post}>
              <PostFigures post={post} />
              <div className={styles.buttons}>
                {AUDIENCES.map(({ kind, label }) => (
                  <Btn
                    key={kind}
                    variant={openKind === kind ? 'primary' : 'soft'}
                    size="sm"
                    aria-pressed={openKind === kind}
                    onClick={() => handleToggle({ id: post.id, kind })}
                  >
                    {label}
                  </Btn>
                ))}
              </div>
              {target && openKind && <PostAudience key={openKind} target={target} {...audience} />}
            </li>
          );
        })}
      </ul>
      <NextPageBtn list={posts} label="Ещё публикации" disabled={audience.isLoading} />
    </>
  );
}

const ABOUT_VIEWS =
  'Просмотры учитываются после появления поста на экране. Повторные открытия одним аккаунтом не увеличивают число ' +
  'уникальных просмотров. Открытия в ленте учтены отдельно. Охват по отметке чтения означает, что пользователь ' +
  'прочитал канал до этого поста; это не подтверждает просмотр каждого поста. Эти показатели могут пересекаться.';

/**
 * The kinds are sent to the service as they are. The const assertion keeps them as literal types,
 * which AudienceTarget requires.
 */
const AUDIENCES = [
  { kind: 'views', label: 'Кто посмотрел' },
  { kind: 'reactions', label: 'Кто отреагировал' },
] as const;

function PostFigures({ post }: { post: StatisticsPostEntry }) {
  const { id, createdAt, mediaCount, views, feedViews, readReach, reactions } = post;
  // The Markdown is removed first, so a post that consists only of markup can end up with no text.
  // The summary then falls back to the number of attachments, such as "Вложения: 2", and after
  // that to a fixed phrase.
  const text = stripMarkdown(post.text);
  const attached = mediaCount > 0 ? `Вложения: ${mediaCount}` : undefined;
  const figures = [
    ['Просмотры', views],
    ['В ленте', feedViews],
    ['Охват', readReach],
    ['Реакции', reactions],
  ] as const;
  return (
    <>
      <p className={styles.muted}>
        {formatStatDateTime(createdAt)} · #{id}
      </p>
      <details className={styles.text}>
        <summary>{text || attached || 'Публикация без текста'}</summary>
        <p>{text || attached}</p>
      </details>
      <p className={styles.figures}>
        {figures.map(([label, count]) => (
          <span key={label}>
            {label} <b>{formatStatNumber(count)}</b>
          </span>
        ))}
      </p>
    </>
  );
}
