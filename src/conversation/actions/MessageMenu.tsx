/*
 * Fills the general context menu for one message: a title that says whose it is, a subtitle from
 * its content, and the quick reactions. Position, items and closing are passed through as they
 * came.
 */
import type { Message } from '../../core/records/message';
import { useSettingsStore } from '../../core/stores/settings-store';
import { isNumericId } from '../../core/text/ids';
import { menuKindLabel } from '../../core/text/kind-labels';
import { previewText } from '../../core/text/preview-text';
import type { ContextMenuItem } from '../../ui/menu/context-menu-items';
import { ContextMenu } from '../../ui/menu/ContextMenu';
import { quickReactionList, toggleReaction } from './message-reactions';

interface MessageMenuProps {
  message: Message;
  x: number;
  y: number;
  items: readonly ContextMenuItem[];
  onClose: () => void;
  onMoreReactions: () => void;
}

/** The menu of a message: reactions, and below them the actions. */
export function MessageMenu({ message, onMoreReactions, ...menu }: MessageMenuProps) {
  // Yields undefined while there are no settings, and `quickReactionList` is called with that.
  const quickReactions = useSettingsStore(({ settings }) => settings?.extendedSettings?.quickReactions);
  const reactions = {
    emojis: quickReactionList(quickReactions),
    onReact: (emoji: string) => toggleReaction(message.id, emoji),
    onMore: onMoreReactions,
  };
  // The reactions are handed over only for a message with a numeric id; otherwise the menu
  // receives undefined in their place.
  return (
    <ContextMenu
      {...menu}
      title={titleOf(message)}
      subtitle={subtitleOf(message)}
      quickReactions={isNumericId(message.id) ? reactions : undefined}
      customizationScope="messages"
    />
  );
}

function titleOf({ from, author }: Message): string {
  if (from === 'me') return 'Ваше сообщение';
  return author ? `Сообщение от ${author}` : 'Сообщение';
}

/**
 * The limit includes the ellipsis: a line of 70 characters becomes 63 and the ellipsis, while one
 * of exactly 64 stays whole.
 */
const SUBTITLE_LENGTH = 64;

/** The beginning of the message's text, or else its kind. */
function subtitleOf({ text, caption, kind }: Message): string | undefined {
  // An empty text gives way to the caption, and only when neither yields a line does the kind
  // stand in.
  const line = previewText(text || caption, 0);
  if (!line) return menuKindLabel(kind);
  return line.length > SUBTITLE_LENGTH ? `${line.slice(0, SUBTITLE_LENGTH - 1)}…` : line;
}
