/*
 * Connects the notes and calendar panels to the shell. The notes panel gets its target from the
 * shell's state, and a note chosen in the calendar goes through `openNotes` with its id.
 */
import { CalendarPanel } from '../notes/calendar/CalendarPanel';
import { NotesPanel } from '../notes/NotesPanel';
import { openChat } from './navigation/open-chat';
import { openNotes } from './navigation/routes';
import { useShellStore } from './shell-state';

interface ScreenProps {
  onClose: () => void;
}

export function NotesScreen({ onClose }: ScreenProps) {
  const target = useShellStore((state) => state.notesTarget);
  return <NotesPanel openTarget={target} onOpenChat={openChat} onClose={onClose} />;
}

export const CalendarScreen = ({ onClose }: ScreenProps) => (
  <CalendarPanel onOpenNote={(noteId) => openNotes({ noteId })} onClose={onClose} />
);
