/*
 * Shows an account block as a dialog with its type, reason, end and, if there are any, details.
 * The block comes in as a prop, and the screen offers no way to close it.
 */
import { useId } from 'react';
import { SUPPORT_EMAIL } from '../config';
import type { AccountBlock } from '../core/records/user';
import { momentFormat } from '../core/stores/date-formats';
import { IconTile } from '../ui/look/IconTile';
import { GateFrame } from './GateFrame';
import styles from './AccountBlockedScreen.module.css';

/** Tells the user why the account is blocked and until when. */
export function AccountBlockedScreen({ block }: { block: AccountBlock }) {
  // Ties the dialog to its heading, which gives it its accessible name, with an id that is unique
  // on the page.
  const titleId = useId();
  return (
    <GateFrame className={styles.ground}>
      <div role="alertdialog" aria-modal="true" aria-labelledby={titleId} className={styles.card}>
        <IconTile icon="shield" tone="red" large />
        <h1 id={titleId} className={styles.title}>
          Доступ ограничен
        </h1>
        <p className={styles.lead}>{block.typeLabel}</p>
        <dl className={styles.facts}>
          <dt>Причина</dt>
          <dd>{block.reasonLabel}</dd>
          <dt>До</dt>
          <dd>{formatBlockEnd(block.expiresAt)}</dd>
          {block.details && (
            <>
              <dt>Пояснение</dt>
              <dd>{block.details}</dd>
            </>
          )}
        </dl>
        <p className={styles.hint}>
          Если считаете ограничение ошибочным, обратитесь в поддержку ТАВОЛЕН по Email: {SUPPORT_EMAIL}
        </p>
      </div>
    </GateFrame>
  );
}

/**
 * A missing or empty end means a block without a limit.
 */
function formatBlockEnd(expiresAt: string | undefined): string {
  if (!expiresAt) return 'Бессрочно';
  const end = new Date(expiresAt);
  // A text that Date cannot read is shown as it came and never reaches the formatter.
  if (Number.isNaN(end.getTime())) return expiresAt;
  return MOMENT.format(end);
}

/**
 * May stand below its use, because formatBlockEnd runs at render time, after the module has
 * loaded.
 */
const MOMENT = momentFormat({ dateStyle: 'long', timeStyle: 'short' });
