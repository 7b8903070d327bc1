import type { ReactNode } from 'react';
import { messageOf } from '../../core/api/api-errors';
import { cn } from '../cn';
import { IconTile } from '../look/IconTile';
import { type IconName, TCIcon } from '../look/TCIcon';
import { Btn } from './Btn';
import styles from './Notice.module.css';

interface NoticeBase {
  /** For notices that are alone on the page. They fill the page. */
  icon?: IconName;
  /** More buttons. */
  children?: ReactNode;
}

export type NoticeProps = NoticeBase &
  (
    | { state: 'loading'; title?: string }
    | { state: 'empty'; title: string; note?: string }
    // `note` is shown if the error has no text for users.
    | { state: 'failed'; title: string; error?: unknown; note?: string; onRetry: () => void }
  );

/** Shown instead of a list or a page that is loading, empty or failed. */
export function Notice(props: NoticeProps) {
  const { state, title = 'Загрузка…', icon, children } = props;
  const hasFailed = state === 'failed';
  const note = noteOf(props);
  return (
    <div role={ROLES[state]} className={cn(styles.notice, styles[state], icon && styles.page)}>
      {icon && <IconTile large icon={icon} tone={hasFailed ? 'red' : 'accent'} />}
      {hasFailed && !icon && <TCIcon name="warn" size={18} />}
      <div className={styles.text}>
        <p className={styles.title}>{title}</p>
        {note && <p className={styles.note}>{note}</p>}
      </div>
      {hasFailed && (
        <Btn size="sm" variant="soft" onClick={props.onRetry}>
          Повторить
        </Btn>
      )}
      {children}
    </div>
  );
}

interface QueryNoticeProps extends NoticeBase {
  query: { error: unknown; refetch: () => unknown };
  /** The text after a failure. */
  failure: string;
  /** The text while loading. */
  loading?: string;
}

/** Like `Notice`, for a page whose query has no data yet. */
export function QueryNotice({ query: { error, refetch }, failure, loading, icon }: QueryNoticeProps) {
  if (!error) return <Notice state="loading" icon={icon} title={loading} />;
  return <Notice state="failed" icon={icon} title={failure} error={error} onRetry={() => void refetch()} />;
}

const ROLES = { loading: 'status', empty: undefined, failed: 'alert' } as const;

function noteOf(props: NoticeProps): string | undefined {
  if (props.state === 'loading') return undefined;
  return props.state === 'empty' ? props.note : messageOf(props.error, props.note ?? '');
}
