import { useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
import { findLoginRequest } from '../qr/find-login-request';
import { runScanAction } from './scan-actions';
import { classifyScanPayload, type ScanAction, type ScanResult } from './scan-payload';

export interface ScanOutcome {
  result: ScanResult | null;
  /** Whether an action is running. */
  isBusy: boolean;
  error: string;
  notice: string;
  /** Shows the result for a scanned text. */
  show: (text: string) => Promise<void>;
  run: (action: ScanAction) => Promise<void>;
  fail: (text: string) => void;
  clear: () => void;
}

const NOTHING = { result: null, isBusy: false, error: '', notice: '' };

/** The shown scan result, and the action that the user runs on it. */
export function useScanResult(): ScanOutcome {
  const [state, setState] = useState<Pick<ScanOutcome, 'result' | 'isBusy' | 'error' | 'notice'>>(NOTHING);

  /** Ignores updates for a code that is no longer shown. */
  const update = (raw: string, change: Partial<typeof state>) =>
    setState((known) => (known.result?.raw === raw ? { ...known, ...change } : known));

  const show = async (text: string) => {
    const result = classifyScanPayload(text);
    const isRequest = result.actions.includes('approve');
    const shown = { ...NOTHING, result: isRequest ? withoutApproval(result) : result };
    // A picture and the camera may find a code at the same time. The first one stays.
    setState((known) => (known.result ? known : shown));
    if (!isRequest) return;
    try {
      // The user must see which device it is before allowing it.
      const request = await findLoginRequest(result.raw);
      update(result.raw, { result: { ...result, request } });
    } catch (error) {
      update(result.raw, { error: messageOf(error, 'Не удалось проверить код') });
    }
  };

  const run = async (action: ScanAction) => {
    const { result, isBusy } = state;
    if (!result || isBusy) return;
    setState({ ...NOTHING, result, isBusy: true });
    try {
      const notice = await runScanAction(action, result);
      const isDecided = action === 'approve';
      update(result.raw, { isBusy: false, notice, result: isDecided ? withoutApproval(result) : result });
    } catch (error) {
      update(result.raw, { isBusy: false, error: messageOf(error, 'Не удалось выполнить действие') });
    }
  };

  return {
    ...state,
    show,
    run,
    fail: (error) => setState((known) => (known.result ? known : { ...NOTHING, error })),
    clear: () => setState(NOTHING),
  };
}

const withoutApproval = (result: ScanResult): ScanResult => ({
  ...result,
  actions: result.actions.filter((action) => action !== 'approve'),
});
