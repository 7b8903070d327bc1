/*
 * Shows one row per folder, with a handle for sorting and buttons to hide, rename and delete it.
 * At most one row at a time swaps its name for a text field. That field saves when it is removed
 * from the page, so whatever ends the editing only has to call `onEnd` or take the row away.
 * Order, names and hidden state come from the props, and changes go out through the folder
 * functions.
 */
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { deleteChatFolder, renameChatFolder, sortChatFolders, toggleFolderHidden } from '../../chats/folders-api';
import type { Chat, ChatFolder } from '../../core/records/chat';
import { cn } from '../../ui/cn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Input } from '../../ui/controls/Input';
import { confirmAction } from '../../ui/layers/confirm-action';
import { useReturningFocus } from '../../ui/layers/use-focus-inside';
import { useSorting } from './use-sorting';
import { VisibilityBtn } from './VisibilityBtn';
import styles from './Folders.module.css';

interface OwnFoldersProps {
  folders: readonly ChatFolder[];
  chats: readonly Chat[];
  /**
   * Ids as strings, of built-in lists as well as of own folders.
   */
  hiddenIds: ReadonlySet<string>;
}

/** The folders that the user has made. */
export function OwnFolders({ folders, chats, hiddenIds }: OwnFoldersProps) {
  // The id of the folder being renamed. Choosing another row replaces it, which removes the first
  // field and so saves its name.
  const [editedId, setEditedId] = useState<string | null>(null);
  // A folder may list chats that are not among the loaded ones. With five ids in the folder and
  // two of them missing here, the row shows 3.
  const chatIds = new Set(chats.map(({ id }) => id));
  // The hook gets the ids in the order of the rows and hands back the complete new order, not just
  // the moved id.
  const sorting = useSorting(
    folders.map(({ id }) => id),
    (ids) => void sortChatFolders(ids),
  );

  // Waits for the answer of the user. Without a confirmation nothing is deleted.
  const handleDelete = async (folder: ChatFolder) => {
    if (await confirmAction(`Удалить папку "${folder.name}"?`)) await deleteChatFolder(folder);
  };

  return (
    <ul className={cn(styles.folders, sorting.isSorting && styles.sorting)}>
      {folders.map((folder) => {
        const { id, name } = folder;
        const isHidden = hiddenIds.has(id);
        return (
          <li key={id} className={cn(styles.folder, isHidden && styles.hidden)} {...sorting.rowOf(id)}>
            <IconBtn
              icon="grip"
              title="Перетащить"
              aria-label={`Переместить «${name}»`}
              className={styles.grip}
              {...sorting.handleOf(id)}
            />
            {editedId === id ? (
              <FolderNameField folder={folder} onEnd={() => setEditedId(null)} />
            ) : (
              <span className={styles.name}>
                <b>{name}</b>
                <span>{`${folder.chatIds.filter((chatId) => chatIds.has(chatId)).length} чатов`}</span>
              </span>
            )}
            <VisibilityBtn name={name} isHidden={isHidden} onClick={() => toggleFolderHidden(id)} />
            <IconBtn
              icon="edit"
              title="Переименовать"
              aria-label={`Переименовать «${name}»`}
              onClick={() => setEditedId(id)}
            />
            <IconBtn
              icon="trash"
              title="Удалить"
              aria-label={`Удалить «${name}»`}
              className={styles.delete}
              onClick={() => void handleDelete(folder)}
            />
          </li>
        );
      })}
    </ul>
  );
}

/** Saves a typed name when the field goes, unless Escape drops it. Voice control leaves it without a `blur`. */
function FolderNameField({ folder, onEnd }: { folder: ChatFolder; onEnd: () => void }) {
  // Another device may change the name until the user types one.
  const [typed, setTyped] = useState<string | null>(null);
  // A ref rather than state: the field is removed right after the key press, and the cleanup has
  // to read the value that was just set.
  const isDropped = useRef(false);
  const field = useRef<HTMLInputElement>(null);
  useReturningFocus(field);

  // An effect event sees the latest `typed` and `folder`, although the effect below is set up only
  // once. A plain function would keep the values of the first render, where nothing was typed. An
  // untouched, blank or unchanged name sends no request.
  const leave = useEffectEvent(() => {
    const name = typed?.trim();
    if (!isDropped.current && name && name !== folder.name) void renameChatFolder(folder, name);
  });
  // The cleanup does the saving. Enter, a blur, a switch to another row and leaving the page all
  // end here. With dependencies in the list, the cleanup would also run while the user types, and
  // save half a name.
  useEffect(() => () => leave(), []);

  const handleKeyDown = (event: KeyboardEvent) => {
    // Other keys pass through untouched, so typing works as usual.
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    event.preventDefault(); // Otherwise Escape would close the page.
    event.stopPropagation();
    // Has to be set before `onEnd`, which takes the field away and so starts the saving. Enter
    // leaves it false, and the name is saved.
    isDropped.current = event.key === 'Escape';
    onEnd();
  };

  return (
    <Input
      ref={field}
      // oxlint-disable-next-line jsx-a11y/no-autofocus -- the user has just asked to change the name
      autoFocus
      aria-label="Название папки"
      maxLength={64}
      fieldClassName={styles.name}
      value={typed ?? folder.name}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={onEnd}
      onKeyDown={handleKeyDown}
    />
  );
}
