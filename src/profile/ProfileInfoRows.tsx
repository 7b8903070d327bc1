/*
 * Shows each detail as a button whose press either opens a related page or copies the value. The
 * optional `opens` of a row decides this in one go for the tooltip, the icon at the end and the
 * handler, so the three have to stay in step. `WaitingInfoRows` keeps the place with rows of the
 * same layout.
 */
import { copyTextToClipboard } from '../platform/browser/clipboard';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { Skeleton } from '../ui/look/Skeleton';
import { TCIcon } from '../ui/look/TCIcon';
import type { ProfileInfoRow } from './profile-facts';
import styles from './Profile.module.css';

interface ProfileInfoRowsProps {
  rows: readonly ProfileInfoRow[];
  chatId: string;
  onOpenPerson?: (userId: string) => void;
  onOpenPart: (part: 'friends' | 'members') => void;
}

/**
 * Keyed by `opens.kind`, so a new kind needs a title here as well as a branch in `press`.
 */
const TITLES = { partner: 'Открыть профиль', friends: 'Открыть друзей', members: 'Открыть участников' };

/** The details of a chat or person. A press copies the value, or opens the related page. */
export function ProfileInfoRows({ rows, chatId, onOpenPerson, onOpenPart }: ProfileInfoRowsProps) {
  // Once the missing `opens` and `partner` are ruled out, the kind can only be `friends` or
  // `members`, which is what `onOpenPart` accepts. A partner row does nothing when no
  // `onOpenPerson` was given.
  const press = ({ value, opens }: ProfileInfoRow) => {
    if (!opens) void copyValue(value, chatId);
    else if (opens.kind === 'partner') onOpenPerson?.(opens.userId);
    else onOpenPart(opens.kind);
  };
  // The key joins label and value, so rows may share a label as long as their values differ.
  return (
    <section className={styles.part}>
      {rows.map((row) => (
        <button
          key={row.label + row.value}
          type="button"
          title={row.opens ? TITLES[row.opens.kind] : 'Нажмите, чтобы скопировать'}
          className={styles.row}
          onClick={() => press(row)}
        >
          <TCIcon name={row.icon} />
          <span className={styles.text}>
            <b>{row.value}</b>
            <small>{row.label}</small>
          </span>
          <TCIcon name={row.opens ? 'chev-r' : 'copy'} size={16} />
        </button>
      ))}
    </section>
  );
}

async function copyValue(value: string, chatId: string): Promise<void> {
  const isCopied = await copyTextToClipboard(value);
  if (isCopied) showInAppToast({ title: 'Скопировано', body: value, tone: 'success', chatId });
  else showInAppToast({ body: 'Не удалось скопировать', tone: 'error' });
}

/**
 * Hidden from screen readers, because the grey shapes carry no information.
 */
export const WaitingInfoRows = () => (
  <section className={styles.part} aria-hidden="true">
    {[0, 1, 2].map((row) => (
      <div key={row} className={styles.row}>
        <Skeleton circle width={20} height={20} />
        <span className={styles.text}>
          <Skeleton width={140} height={12} />
          <Skeleton width={90} height={10} />
        </span>
      </div>
    ))}
  </section>
);
