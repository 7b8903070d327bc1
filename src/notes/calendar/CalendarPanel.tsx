/*
 * Puts the calendar on a page of its own and connects it to the notes store. Opening it starts
 * loading all notes and following other devices; the results arrive through the store and flow
 * down as the list of notes. The page also holds the draft of a new reminder, which the dialog
 * edits while it is shown.
 */
import { useEffect, useRef, useState } from 'react';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Notice } from '../../ui/controls/Notice';
import { PageFrame } from '../../ui/controls/PageFrame';
import { useModalDismiss } from '../../ui/layers/use-modal-dismiss';
import { useNotesStore } from '../saving/notes-store';
import { followOtherDevices, loadAllNotes } from '../saving/notes-sync';
import { NewReminderDialog, useNewReminder } from './NewReminderDialog';
import { NotesCalendar } from './NotesCalendar';

interface CalendarPanelProps {
  onClose: () => void;
  onOpenNote: (noteId: string) => void;
}

/** A calendar of reminders and birthdays. */
export function CalendarPanel({ onClose, onOpenNote }: CalendarPanelProps) {
  const page = useRef<HTMLDivElement>(null);
  const notes = useNotesStore((state) => state.notes);
  // An error counts only while notes are still to be loaded and no attempt is running. The notice
  // therefore disappears during a retry and returns if that fails too.
  const failure = useNotesStore(({ loadError, hasMore, loadingMore }) => (hasMore && !loadingMore ? loadError : null));
  const [isCreating, setCreating] = useState(false);
  const draft = useNewReminder();
  useModalDismiss(page, onClose);
  // Notes with reminders may be on later pages of the list.
  useEffect(() => void loadAllNotes(), []);
  // Passed as the effect itself, so a function that it returns is run by React as the cleanup when
  // the panel closes.
  useEffect(followOtherDevices, []);

  return (
    <>
      <PageFrame
        ref={page}
        title="Календарь"
        subtitle="события и напоминания"
        actions={<IconBtn icon="plus" title="Создать напоминание" onClick={() => setCreating(true)} />}
        onBack={onClose}
        backPlacement="leading"
      >
        {failure !== null && (
          <Notice
            state="failed"
            title="Не удалось загрузить напоминания"
            note={failure}
            onRetry={() => void loadAllNotes()}
          />
        )}
        <NotesCalendar notes={notes} onOpenNote={onOpenNote} />
      </PageFrame>
      {isCreating && <NewReminderDialog draft={draft} onClose={() => setCreating(false)} />}
    </>
  );
}
