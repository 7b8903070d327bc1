import { type RefObject, useEffect, useState } from 'react';
import { onReturn } from '../core/on-return';
import type { LocationInfo, Message } from '../core/records/message';
import { isNumericId } from '../core/text/ids';
import { getLiveLocation } from './live-location-api';
import { applyLiveLocationUpdate } from './live-location-updates';

const LOOK_EVERY_MS = 60_000;
/** Without news for so long, nobody can say where the other one is now. */
const STALE_AFTER_MS = 60_000;

/** What a card says of the position: one place, or somebody who moves, has stopped, or has not been heard of lately. */
export type CardState = 'place' | 'live' | 'stale' | 'ended';

export function cardStateOf({ location, rawTime }: Pick<Message, 'location' | 'rawTime'>, now: number): CardState {
  if (!location?.shareId) return 'place';
  const { live, expiresAt, updatedAt } = location;
  if (live !== true || !(Date.parse(expiresAt ?? '') > now)) return 'ended';
  const lastHeardAt = Date.parse(updatedAt ?? rawTime ?? '');
  return now - lastHeardAt <= STALE_AFTER_MS ? 'live' : 'stale';
}

interface LiveCard {
  msg: Message;
  chatId?: string;
  card: RefObject<HTMLElement | null>;
  onLocationUpdate?: (location: Partial<LocationInfo>) => void;
}

/** Keeps the point of a card fresh while somebody can see it; tells how it stands by the card's own clock. */
export function useLiveCard({ msg, chatId, card, onLocationUpdate }: LiveCard): CardState {
  const [now, setNow] = useState(() => Date.now());
  const state = cardStateOf(msg, now);
  // The service knows a share from the moment it has the card.
  const shareId = isNumericId(msg.id) ? msg.location?.shareId : undefined;
  const hasEnded = state === 'ended';

  useEffect(() => {
    if (!chatId || !shareId) return undefined;
    let isGone = false;
    let isOnScreen = true;
    let isBusy = false;

    const look = async () => {
      if (isGone || isBusy || !isOnScreen || document.hidden) return;
      isBusy = true;
      try {
        const { messageId, location } = await getLiveLocation(chatId, shareId);
        applyLiveLocationUpdate(chatId, messageId, location);
        onLocationUpdate?.(location);
      } catch {
        // The card keeps its last point, and says how old that is.
      } finally {
        isBusy = false;
      }
    };
    const handleReturn = () => {
      setNow(Date.now());
      void look();
    };
    const timer = setInterval(() => {
      setNow(Date.now());
      if (!hasEnded) void look();
    }, LOOK_EVERY_MS);
    const observer = new IntersectionObserver(([entry]) => {
      const wasOnScreen = isOnScreen;
      isOnScreen = entry?.isIntersecting ?? false;
      if (isOnScreen && !wasOnScreen) void look();
    });
    if (card.current) observer.observe(card.current);
    const stopListening = onReturn(handleReturn);
    void look();

    return () => {
      isGone = true;
      clearInterval(timer);
      observer.disconnect();
      stopListening();
    };
  }, [chatId, shareId, hasEnded, card, onLocationUpdate]);

  return state;
}
