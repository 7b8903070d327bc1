import { reactionEmoji } from '../../core/reactions';
import type { Message } from '../../core/records/message';
import { useSettingsStore } from '../../core/stores/settings-store';
import { isNativeApp } from '../../platform/app-kind';
import { quickReactionList, toggleReaction } from './message-reactions';

const TOUCH_LAYOUT = '(max-width: 820px) and (pointer: coarse)';

/** On a phone, two taps on a message set the user's favourite reaction, unless that is switched off. */
export function doubleTapActionOf({ id }: Message): (() => void) | undefined {
  const { doubleTapReaction, quickReactions } = useSettingsStore.getState().settings?.extendedSettings ?? {};
  const isTouchLayout = isNativeApp() || matchMedia(TOUCH_LAYOUT).matches;
  if (!isTouchLayout || doubleTapReaction === 'off') return undefined;
  const emoji = doubleTapReaction ? reactionEmoji(doubleTapReaction) : quickReactionList(quickReactions)[0];
  return () => toggleReaction(id, emoji ?? '\u2764\uFE0F');
}
