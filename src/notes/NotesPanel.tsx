import {
  type Dispatch,
  type RefObject,
  type SetStateAction,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { ShareToChatModal } from '../composer/sharing/ShareToChatModal';
import { whileAwaited } from '../core/opening';
import { runWhenIdle } from '../platform/browser/idle';
import { IconBtn } from '../ui/controls/IconBtn';
import { PageFrame } from '../ui/controls/PageFrame';
import { nameHeir, titleOf } from '../ui/focus/lost-focus';
import { useStableCallbacks } from '../ui/hooks/use-stable-callbacks';
import { ConfirmDialog } from '../ui/layers/ConfirmDialog';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { late } from '../ui/layers/late';
import { useModalDismiss } from '../ui/layers/use-modal-dismiss';
import { shieldFromSecondPress } from '../ui/second-press';
import type { Note } from './saving/note-records';
import { noteName } from './saving/note-text';
import { NoteActionsMenu } from './editor/NoteActionsMenu';
import { NotesList } from './list/NotesList';
import { useNotesStore } from './saving/notes-store';
import { createNoteShareInvite, followOtherDevices, loadAllNotes } from './saving/notes-sync';
import type { NotesOpenTarget } from './notes-target';
import { useNotesView } from './list/notes-view';

const NoteEditor = late(() => import('./editor/NoteEditor').then((module) => module.NoteEditor));

interface NotesPanelProps {
  onClose: () => void;
  onOpenChat?: (chatId: string) => void;
  openTarget: NotesOpenTarget | null;
}

/** The list of the user's notes, or one note in the editor. */
export function NotesPanel({ onClose, onOpenChat, openTarget }: NotesPanelProps) {
  const page = useRef<HTMLDivElement>(null);
  const [openId, setOpenId] = useState<string | null>(null);
  const [query, setQuery] = useState('');
  const [view, switchView] = useNotesView();
  const [shared, setShared] = useState<string | null>(null);
  const [deletedId, setDeletedId] = useState<string | null>(null);
  const note = useNotesStore(({ notes }) => notes.find(({ id }) => id === openId));
  const deleted = useNotesStore(({ notes }) => notes.find(({ id }) => id === deletedId));
  const isLoaded = useOpenTarget(openTarget, setOpenId);
  // A note that was deleted on another device disappears from the list.
  const isEditing = note !== undefined;
  useListPlace(page, note?.id ?? null);
  useEffect(followOtherDevices, []);
  useEffect(() => runWhenIdle(() => void NoteEditor.preload()), []);

  const showList = () => {
    setOpenId(null);
    setQuery('');
  };
  const goBack = isEditing ? showList : onClose;
  useModalDismiss(page, goBack);
  const callbacks = useStableCallbacks({ onOpen: setOpenId, onDelete: setDeletedId });

  const handleNew = () => {
    // The menu of the note takes the place of the button.
    shieldFromSecondPress();
    setOpenId(useNotesStore.getState().addNote({ title: '', body: '', color: 'default' }).id);
  };
  const handleDelete = () => {
    if (deletedId === null) return;
    useNotesStore.getState().deleteNote(deletedId);
    if (deletedId === openId) showList();
  };
  const listActions = (
    <>
      <IconBtn
        icon={view === 'grid' ? 'menu' : 'grid'}
        title={view === 'grid' ? 'Показать списком' : 'Показать сеткой'}
        onClick={switchView}
      />
      <IconBtn icon="edit" title="Новая заметка" onClick={handleNew} />
    </>
  );
  const noteActions = note && (
    <NoteActionsMenu
      note={note}
      onShare={() => void shareNote(note, setShared)}
      onPin={() => useNotesStore.getState().pinNote(note.id, !note.pinned)}
      onDelete={() => setDeletedId(note.id)}
    />
  );

  return (
    <>
      <PageFrame
        ref={page}
        title="Заметки"
        subtitle="мысли, списки и напоминания"
        actions={isEditing ? noteActions : listActions}
        onBack={goBack}
        backPlacement="leading"
        narrow={isEditing}
        coversBar={isEditing}
      >
        {!isEditing && (
          <NotesList isLoaded={isLoaded} view={view} query={query} onQueryChange={setQuery} {...callbacks} />
        )}
        {note && <NoteEditor key={note.id} note={note} />}
      </PageFrame>
      {shared !== null && (
        <ShareToChatModal
          share={{ text: shared }}
          onClose={() => setShared(null)}
          onOpenChat={(chatId) => onOpenChat?.(chatId)}
        />
      )}
      {deleted && (
        <ConfirmDialog
          title="Удалить заметку?"
          subject={noteName(deleted, 48, 'Без названия')}
          message="Заметка и связанное с ней напоминание будут удалены без возможности восстановления."
          confirmLabel="Удалить"
          onConfirm={handleDelete}
          onClose={() => setDeletedId(null)}
        />
      )}
    </>
  );
}

/**
 * Returns to the same place in the list, and gives the keyboard focus to the note that was open. A note itself opens at
 * its top.
 */
function useListPlace(page: RefObject<HTMLDivElement | null>, openId: string | null): void {
  const place = useRef(0);
  const lastId = useRef<string | null>(null);
  useLayoutEffect(() => {
    const scroller = page.current;
    if (!scroller) return;
    const leftId = lastId.current;
    lastId.current = openId;
    scroller.scrollTo({ top: openId === null ? place.current : 0 });
    if (openId !== null) {
      nameHeir(() => titleOf(scroller));
      return;
    }
    if (leftId !== null && matchMedia('(pointer: fine)').matches) {
      const row = scroller.querySelector<HTMLElement>(`[data-note-id="${CSS.escape(leftId)}"]`);
      row?.focus({ preventScroll: true });
    }
    const remember = () => {
      place.current = scroller.scrollTop;
    };
    scroller.addEventListener('scroll', remember, { passive: true });
    return () => scroller.removeEventListener('scroll', remember);
  }, [page, openId]);
}

/**
 * Loads the notes, and opens the one that a reminder, a link or the calendar has requested. Returns whether all notes
 * have been loaded.
 */
function useOpenTarget(target: NotesOpenTarget | null, open: Dispatch<SetStateAction<string | null>>): boolean {
  const [isLoaded, setLoaded] = useState(false);
  useEffect(() => {
    let isWanted = target !== null;
    const openWanted = () => {
      const note = target && useNotesStore.getState().notes.find((one) => isTarget(one, target));
      if (!isWanted || !note) return;
      isWanted = false;
      // If the user has opened another note in the meantime, that note stays open.
      open((openId) => openId ?? note.id);
    };
    if (target) open(null);
    // A stored note opens at once. The editor shows newer text when it arrives.
    openWanted();
    // Loads all pages, because a search through only some of them could miss notes.
    void loadAllNotes(openWanted).then(() => setLoaded(true));
    return () => {
      isWanted = false;
    };
  }, [target, open]);
  return isLoaded;
}

const isTarget = ({ id, serverId, reminder }: Note, { noteId, reminderId }: NotesOpenTarget): boolean =>
  (noteId !== null && (noteId === id || noteId === serverId)) || (reminderId !== null && reminderId === reminder?.id);

async function shareNote(note: Note, show: (text: string) => void): Promise<void> {
  try {
    // A late link must not take the place of another note's, or that person would get this note.
    const { url } = await whileAwaited(() => createNoteShareInvite(note.id));
    show(['Приглашение в Таво.Заметки', noteName(note, 48, 'Заметка'), url].join('\n'));
  } catch {
    showInAppToast({
      id: `note-share-error-${Date.now()}`,
      title: 'Таво.Заметки',
      body: 'Не удалось создать приглашение',
      tone: 'error',
    });
  }
}
