/*
 * Shows a button that opens the voters' dialog, whose code is loaded by a dynamic import. The
 * dialog is mounted only while open, so closing it discards its state.
 */
import { useState } from 'react';
import type { Poll } from '../core/records/message';
import { lateDialog } from '../ui/layers/late';
import { TCIcon } from '../ui/look/TCIcon';
import styles from './PollVotersButton.module.css';

const PollVotersModal = lateDialog(() => import('./PollVotersModal').then((module) => module.PollVotersModal));

/** Opens the list of voters under a public poll. */
export function PollVotersButton({ pollId }: { pollId: Poll['id'] }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button
        type="button"
        className={styles.button}
        onClick={(event) => {
          // Keeps the press from also reaching click handlers of the elements around the button.
          event.stopPropagation();
          setOpen(true);
        }}
      >
        <TCIcon name="eye" size={13} /> Кто голосовал
      </button>
      {isOpen && <PollVotersModal pollId={pollId} onClose={() => setOpen(false)} />}
    </>
  );
}
