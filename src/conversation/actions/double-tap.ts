import { reactionEmoji } from '../../core/reactions';
import type { Message } from '../../core/records/message';
import { useSettingsStore } from '../../core/stores/settings-store';
import { quickReactionList, toggleReaction } from './message-reactions';

/** A double tap or double click on a message sets the user's favourite reaction, unless that is switched off. */
export function doubleTapActionOf({ id }: Message): (() => void) | undefined {
  const { doubleTapReaction, quickReactions } = useSettingsStore.getState().settings?.extendedSettings ?? {};
  if (doubleTapReaction === 'off') return undefined;
  const emoji = doubleTapReaction ? reactionEmoji(doubleTapReaction) : quickReactionList(quickReactions)[0];
  return () => toggleReaction(id, emoji ?? '\u2764\uFE0F');
}
