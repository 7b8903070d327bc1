/*
 * Opens a menu below its button with the actions for one note. The only state is the place of the
 * menu, and the actions themselves are left to the callbacks of the parent.
 */
import { useState } from 'react';
import { NOTE_MENU } from '../../core/menu-labels';
import { IconBtn } from '../../ui/controls/IconBtn';
import { type MenuPoint, menuPointBelow } from '../../ui/menu/context-menu-position';
import { ContextMenu } from '../../ui/menu/ContextMenu';
import type { Note } from '../saving/note-records';
import { noteName } from '../saving/note-text';

interface NoteActionsMenuProps {
  note: Note;
  onShare: () => void;
  /**
   * Called both to pin and to unpin. Only the label in the menu depends on the note, so the parent
   * has to work out the direction.
   */
  onPin: () => void;
  onDelete: () => void;
}

/** The menu of an open note, with its button. */
export function NoteActionsMenu({ note, onShare, onPin, onDelete }: NoteActionsMenuProps) {
  // Null means closed, so the menu cannot be open without a place. The button measures its own
  // position at the click and sets null if the menu is already open.
  const [point, setPoint] = useState<MenuPoint | null>(null);
  return (
    <>
      <IconBtn
        icon="more"
        title="Действия с заметкой"
        aria-haspopup="menu"
        aria-expanded={point !== null}
        onClick={({ currentTarget }) => setPoint(point ? null : menuPointBelow(currentTarget))}
      />
      {point && (
        <ContextMenu
          {...point}
          title={noteName(note, 48, 'Без названия')}
          subtitle="Заметка"
          customizationScope="notes"
          items={[
            { icon: 'forward', label: NOTE_MENU.share, onClick: onShare },
            { icon: 'pin', label: note.pinned ? NOTE_MENU.unpin : NOTE_MENU.pin, onClick: onPin },
            { icon: 'trash', label: NOTE_MENU.delete, danger: true, onClick: onDelete },
          ]}
          onClose={() => setPoint(null)}
        />
      )}
    </>
  );
}
