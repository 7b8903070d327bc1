import { entryOf } from '../core/text/values';
import { pendingAttachments } from './attaching/trays';
import { useDraftsStore } from './drafts-store';

/** A chat, or the comments on one of its posts. Each has its own text and files. */
export const writingPlaceOf = (chatId: string, place: { parentMessageId?: string | null } = {}): string =>
  place.parentMessageId ? `${chatId}:${place.parentMessageId}` : chatId;

/** Whether a text or files wait there to be sent. */
export const hasBegunMessage = (placeId: string): boolean =>
  Boolean(entryOf(useDraftsStore.getState().drafts, placeId)) || pendingAttachments(placeId).length > 0;
