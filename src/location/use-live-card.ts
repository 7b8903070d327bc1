import { type RefObject, useEffect, useState } from 'react';
import { onReturn } from '../core/on-return';
import type { LocationInfo, Message } from '../core/records/message';
import { isNumericId } from '../core/text/ids';
import { getLiveLocation } from './live-location-api';
import { applyLiveLocationUpdate } from './live-location-updates';

const LOOK_EVERY_MS = 60_000;
/** After this time without a new point, the position counts as unknown. */
const STALE_AFTER_MS = 60_000;

/** A card shows a place, or a live position. A live position can be up to date, out of date or ended. */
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

/** Updates the point of a card while the card is visible. Returns its state, computed with this device's clock. */
export function useLiveCard({ msg, chatId, card, onLocationUpdate }: LiveCard): CardState {
  const [now, setNow] = useState(() => Date.now());
  const state = cardStateOf(msg, now);
  // The service knows a live position only after it has received the card.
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
        // The card keeps its last point and shows its age.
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
