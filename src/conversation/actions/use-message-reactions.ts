/*
 * Supplies the callbacks with which message rows react: one toggles a given emoji, the other
 * answers a double tap. The hook follows the user, the double tap setting and the layout, and
 * builds both callbacks in one memo, so they keep their identity until one of these changes. Both
 * callbacks go through the same toggle, which does nothing without a signed-in user.
 */
import { useMemo, useSyncExternalStore } from 'react';
import { reactionEmoji } from '../../core/reactions';
import type { Message } from '../../core/records/message';
import { useAuthStore } from '../../core/stores/auth-store';
import { useSettingsStore } from '../../core/stores/settings-store';
import { isNativeApp } from '../../platform/app-kind';
import { quickReactionList, toggleReaction } from './message-reactions';

const TOUCH_LAYOUT = '(max-width: 820px) and (pointer: coarse)';

export interface MessageReactions {
  toggleReaction: (messageId: string, emoji: string) => void;
  /** The reaction of a double tap; undefined where double taps do nothing. */
  handleQuickReact?: (message: Message) => void;
}

/** How the signed-in user reacts to messages of the open chat. */
export function useMessageReactions(): MessageReactions {
  const userId = useAuthStore(({ user }) => user?.id);
  const doubleTap = useSettingsStore(({ settings }) => settings?.extendedSettings?.doubleTapReaction);
  const isTouchLayout = useSyncExternalStore(subscribeToLayout, readLayout);
  const isEnabled = isTouchLayout && doubleTap !== 'off';

  return useMemo(() => {
    const toggle = (messageId: string, emoji: string) => {
      if (userId) toggleReaction(userId, messageId, emoji);
    };
    // Without a chosen reaction, the first quick reaction is looked up at the moment of the tap,
    // so the memo need not depend on that list.
    const handleQuickReact = ({ id }: Message) =>
      toggle(id, doubleTap ? reactionEmoji(doubleTap) : firstQuickReaction());
    return { toggleReaction: toggle, handleQuickReact: isEnabled ? handleQuickReact : undefined };
  }, [userId, doubleTap, isEnabled]);
}

function firstQuickReaction(): string {
  const { settings } = useSettingsStore.getState();
  return quickReactionList(settings?.extendedSettings?.quickReactions)[0] ?? '\u2764\uFE0F';
}

/**
 * A native app counts as a touch layout whatever the media query says.
 */
const readLayout = (): boolean => isNativeApp() || matchMedia(TOUCH_LAYOUT).matches;

/**
 * Defined outside the hook so that its identity is stable; a new function on each render would
 * make React subscribe again each time.
 */
function subscribeToLayout(onChange: () => void): () => void {
  const query = matchMedia(TOUCH_LAYOUT);
  query.addEventListener('change', onChange);
  return () => query.removeEventListener('change', onChange);
}
