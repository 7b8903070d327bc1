import { useEffect, useEffectEvent } from 'react';
import { type AppEventName, onAppEvent } from '../../core/events';

/** What the names and links in a message open. */
const MESSAGE_LINKS: readonly AppEventName[] = [
  'chat-open-message',
  'chat-open-comments',
  'chat-open-handle',
  'chat-open-user',
  'chat-open-profile',
  'chat-open-channel-link',
  'chat-search-hashtag',
];

/** Closes what lies over the panes when the user opens something below it, for example by a name in a text. */
export function useWaysOut(onClose: () => void, ways = MESSAGE_LINKS): void {
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const stops = ways.map((name) => onAppEvent(name, () => close()));
    return () => stops.forEach((stop) => stop());
  }, [ways]);
}
