import { onAppEvent } from '../../core/events';
import {
  clearPendingNotesTarget,
  type NotesOpenTarget,
  parseNotesTarget,
  PENDING_ROUTE_KEY,
  readPendingNotesTarget,
} from '../../notes/notes-target';
import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { uncoverPanes } from '../../ui/layers/uncover-panes';
import { hasScreen } from '../screens';
import { whenSignedIn } from '../shell-state';
import { showAddress } from './address';
import { openNotes } from './routes';

/** Opens the notes for a reminder or an invite, also for one in the address or from before the page was ready. */
export function watchNotesRequests(): () => void {
  if (!hasScreen('notes')) return () => {};
  whenSignedIn(openPendingNotes);
  return onAppEvent('open-notes', (detail) => void openRequestedNotes(parseNotesTarget(detail)));
}

function openPendingNotes(): void {
  const query = new URLSearchParams(location.search);
  const isInAddress = (query.get('open') ?? query.get('route')) === 'notes';
  if (!isInAddress && readLocalValue(PENDING_ROUTE_KEY) !== 'notes') return;
  // A reload must not open the notes again.
  if (isInAddress) showAddress({ replace: true });
  void openRequestedNotes(parseNotesTarget(Object.fromEntries(query)));
}

async function openRequestedNotes(target: NotesOpenTarget | null): Promise<void> {
  const wanted = target ?? readPendingNotesTarget();
  storeLocalValue(PENDING_ROUTE_KEY, null);
  clearPendingNotesTarget();
  if (await uncoverPanes()) openNotes(wanted);
}
