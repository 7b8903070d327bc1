import { invalidateMessagesCache } from '../core/api/message-pages';
import type { LocationInfo } from '../core/records/message';
import { readLocationInfo } from '../core/records/transform-message';
import { findMessage, useChatStore } from '../core/stores/chat-store';
import { hasFieldsOf } from '../core/text/same-data';
import { asRecord } from '../core/text/values';

/**
 * Moves the point of a message. Does nothing if the message is not loaded, belongs to another live position or already
 * has a newer point.
 */
export function applyLiveLocationUpdate(chatId: string, messageId: string, update: unknown): void {
  const message = findMessage(chatId, messageId);
  const shown = message?.location;
  const news = readNews(update);
  if (!news || !shown || !isNews(news, shown) || hasFieldsOf(shown, news)) return;
  invalidateMessagesCache(chatId);
  useChatStore.getState().patchMessage(chatId, messageId, {
    location: { ...shown, ...news },
    attachments: message.attachments?.map((file) =>
      file.kind === 'location' ? { ...file, meta: { ...file.meta, ...news } } : file,
    ),
  });
}

type PointNews = Partial<LocationInfo> & Pick<LocationInfo, 'lat' | 'lng'>;

/** The changed fields of an update. Fields that the update does not mention are left out. */
function readNews(update: unknown): PointNews | null {
  const point = readLocationInfo(update);
  const named = asRecord(update);
  if (!point) return null;
  const { lat, lng } = point;
  return { ...Object.fromEntries(Object.entries(point).filter(([field]) => field in named)), lat, lng };
}

function isNews(news: PointNews, shown: LocationInfo): boolean {
  if (shown.shareId && shown.shareId !== news.shareId) return false;
  // A live position that has ended never continues.
  if (news.stoppedAt || shown.stoppedAt) return news.stoppedAt !== undefined;
  return timeOf(news) >= timeOf(shown);
}

const timeOf = ({ updatedAt }: Pick<LocationInfo, 'updatedAt'>): number => Date.parse(updatedAt ?? '') || 0;
