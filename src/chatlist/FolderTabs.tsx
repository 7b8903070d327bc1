/*
 * Shows the tabs and adds a menu to those that stand for a folder. A right click, a long press and
 * the keyboard all end in the same state, which holds the folder and the point for the menu. The
 * menu is drawn from that state alone, so there is at most one, and closing it means setting the
 * state to null.
 */
import { type KeyboardEvent, type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import type { ChatFolder } from '../core/records/chat';
import { spendPress } from '../core/user-acts';
import { hapticImpact } from '../platform/browser/haptics';
import { LateContextMenu } from '../ui/menu/late-context-menu';
import { Tabs } from '../ui/controls/Tabs';
import { useLongPress } from '../ui/hooks/use-long-press';
import type { ChatListTab } from './chat-sections';

interface FolderTabsProps {
  tabs: readonly (ChatListTab & { unread: number })[];
  activeKey: string;
  onPick: (key: string) => void;
  onMarkRead: (folder: ChatFolder) => void;
  onToggleHidden?: (folderId: string) => void;
}

/** The tabs for the kinds of chats and for the user's folders. Folders also have a menu. */
export function FolderTabs({ tabs, activeKey, onPick, onMarkRead, onToggleHidden }: FolderTabsProps) {
  const [menu, setMenu] = useState<{ folder: ChatFolder; x: number; y: number } | null>(null);
  // One long-press hook serves all tabs and reports only coordinates. The folder is therefore
  // noted here when the pointer goes down, and read when the hold completes.
  const pressedFolder = useRef<ChatFolder>(null);

  const { handlers: hold } = useLongPress((x, y) => {
    const folder = pressedFolder.current;
    if (!folder) return;
    spendPress();
    hapticImpact('medium');
    setMenu({ folder, x, y });
  });

  const folderProps = (folder: ChatFolder) => ({
    ...hold,
    // Must stay after the spread, as it replaces the hook's own handler and calls it itself. A
    // mouse does not start a hold, because it opens the menu with a right click.
    onPointerDown: (event: PointerEvent) => {
      pressedFolder.current = folder;
      if (event.pointerType !== 'mouse') hold.onPointerDown(event);
    },
    onContextMenu: (event: MouseEvent) => {
      event.preventDefault();
      setMenu({ folder, x: event.clientX, y: event.clientY });
    },
    onKeyDown: (event: KeyboardEvent) => {
      // The menu key and Shift+F10 are the usual keys for a context menu. Other keys pass
      // untouched, so the tabs can still handle them.
      if (event.key !== 'ContextMenu' && !(event.key === 'F10' && event.shiftKey)) return;
      event.preventDefault();
      const { left, bottom } = event.currentTarget.getBoundingClientRect();
      // A key press has no pointer position, so the menu hangs 4 pixels below the tab: a bottom
      // edge at 48 gives y = 52.
      setMenu({ folder, x: left, y: bottom + 4 });
    },
  });

  // The tab strip hands back only an id, so this map leads from the id to the folder. Tabs without
  // a folder map to undefined and get no extra handlers.
  const folders = new Map(tabs.map(({ key, folder }) => [key, folder]));
  return (
    <>
      <Tabs
        label="Папки"
        tabs={tabs.map(({ key, name, unread }) => ({ id: key, label: name, count: unread }))}
        activeId={activeKey}
        onPick={onPick}
        tabProps={({ id }) => {
          const folder = folders.get(id);
          return folder ? folderProps(folder) : {};
        }}
      />
      {menu && (
        <LateContextMenu
          x={menu.x}
          y={menu.y}
          title={menu.folder.name}
          subtitle="Папка чатов"
          customizationScope="chats"
          onClose={() => setMenu(null)}
          items={[
            { icon: 'check', label: 'Прочитать папку', onClick: () => onMarkRead(menu.folder) },
            { icon: 'eye-off', label: 'Скрыть папку', onClick: () => onToggleHidden?.(menu.folder.id) },
          ]}
        />
      )}
    </>
  );
}
