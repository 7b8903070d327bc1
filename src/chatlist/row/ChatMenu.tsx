/*
 * Draws the context menu of one chat from the record that the store holds now. The record passed
 * in serves only to look it up by id, so a rename or a pin made elsewhere shows in the open menu.
 * When the store has no such chat, nothing is drawn and an effect tells the parent to dismiss the
 * menu.
 */
import { useEffect, useEffectEvent } from 'react';
import type { Chat } from '../../core/records/chat';
import { useChat } from '../../core/stores/chat-store';
import { LateContextMenu } from '../../ui/menu/late-context-menu';
import { buildChatMenuItems, type ChatMenuPlace } from './chat-menu';

interface ChatMenuProps extends ChatMenuPlace {
  chat: Chat;
  x: number;
  y: number;
  onDismiss: () => void;
}

/** The menu of a chat's row. */
export function ChatMenu({ chat, x, y, onDismiss, ...place }: ChatMenuProps) {
  // The chat may have changed since the menu was opened, or be gone.
  const current = useChat(chat.id);
  // As an effect event it calls the latest `onDismiss` without being a dependency. A parent that
  // passes a new function at every render does not run the effect again.
  const dismiss = useEffectEvent(onDismiss);
  useEffect(() => {
    if (!current) dismiss();
  }, [current]);
  if (!current) return null;
  return (
    <LateContextMenu
      x={x}
      y={y}
      title={current.name}
      subtitle={current.saved ? 'Избранное' : SUBTITLES[current.kind]}
      items={buildChatMenuItems(current, place)}
      customizationScope="chats"
      onClose={onDismiss}
    />
  );
}

const SUBTITLES: Record<Chat['kind'], string> = {
  dm: 'Личный чат',
  secret: 'Секретный чат',
  channel: 'Канал',
  group: 'Группа',
  bot: 'Бот',
};
