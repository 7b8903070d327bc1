import { useState } from 'react';
import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';

export type NotesView = 'grid' | 'list';

const VIEW_KEY = 'notes-view-mode';

const readNotesViewMode = (): NotesView => (readLocalValue(VIEW_KEY) === 'list' ? 'list' : 'grid');

/** The view of the notes on this device, and a function that changes to the other view. */
export function useNotesView(): [NotesView, () => void] {
  const [view, setView] = useState(readNotesViewMode);
  const switchView = () => {
    const next = view === 'grid' ? 'list' : 'grid';
    setView(next);
    storeLocalValue(VIEW_KEY, next);
  };
  return [view, switchView];
}
