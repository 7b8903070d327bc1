/*
 * Renders one classified scan result: its texts, the sign-in question if a request is attached,
 * and one button per action. The card keeps no state of its own. A click hands the action to `run`
 * of the outcome, and while `isBusy` is set every button here is disabled, including the one for a
 * new scan. The question counts as decided once 'approve' is missing from the actions, which is
 * how `useScanResult` marks a confirmed request.
 */
import { Btn } from '../../ui/controls/Btn';
import { ReplacedAccount } from '../qr/AccountHints';
import { LoginQuestion } from '../qr/LoginQuestion';
import { SignInBtn } from '../qr/SignInBtn';
import { PRIMARY_SCAN_ACTIONS, SCAN_ACTION_LABELS, type ScanAction, type ScanResult } from './scan-payload';
import type { ScanOutcome } from './use-scan-result';
import styles from './QrScannerSheet.module.css';

interface ScanResultCardProps {
  /**
   * Passed apart from `outcome`, because `outcome.result` may be null and the card needs a result
   * that exists.
   */
  result: ScanResult;
  outcome: ScanOutcome;
  onScanAgain: () => void;
}

const SIGN_INS = new Set<ScanAction>(['approve', 'login', 'pairing-code']);

/** Shows the content of the scanned code and the possible actions. */
export function ScanResultCard({ result, outcome: { isBusy, run }, onScanAgain }: ScanResultCardProps) {
  return (
    <div className={styles.card}>
      <h3 className={styles.title}>{result.title}</h3>
      {result.description && <p className={styles.description}>{result.description}</p>}
      {result.fields && (
        <dl className={styles.fields}>
          {result.fields.map(({ label, value }, index) => (
            <div key={index}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      )}
      {result.request && (
        <div className={styles.request}>
          <LoginQuestion request={result.request} isDecided={!result.actions.includes('approve')} />
        </div>
      )}
      {result.actions.some((action) => action === 'login' || action === 'pairing-code') && (
        <div className={styles.request}>
          <ReplacedAccount />
        </div>
      )}
      <div className={styles.actions}>
        {result.actions.map((action) => {
          // The component and the variant are chosen independently: 'approve' gets SignInBtn but
          // stays 'soft', 'login' gets SignInBtn as 'primary', and 'open-url' gets a plain Btn as
          // 'primary'.
          const ActionBtn = SIGN_INS.has(action) ? SignInBtn : Btn;
          return (
            <ActionBtn
              key={action}
              size="sm"
              variant={PRIMARY_SCAN_ACTIONS.includes(action) ? 'primary' : 'soft'}
              disabled={isBusy}
              onClick={() => void run(action)}
            >
              {SCAN_ACTION_LABELS[action]}
            </ActionBtn>
          );
        })}
        <Btn size="sm" variant="ghost" disabled={isBusy} onClick={onScanAgain}>
          Сканировать снова
        </Btn>
      </div>
    </div>
  );
}
