import { errorStatus, isRefused } from '../../core/api/api-errors';
import type { MessagesPage } from '../../core/api/message-pages';
import type { Message } from '../../core/records/message';
import { isNumericId } from '../../core/text/ids';
import { addStretch, isWithin, rangeOf, type Stretch } from './loaded-stretches';

interface Source {
  /** The loaded messages of the history. */
  messages: () => readonly Message[];
  loadAround: (messageId: string) => Promise<MessagesPage>;
  show: (page: MessagesPage) => void;
  remove: (messageId: string) => void;
}

/**
 * While this device was away, others may have edited or deleted the messages that it has loaded. Everybody returns at once
 * when the service was away, so only the messages near the reader are read again.
 */
export function createOutdatedMessages({ messages, loadAround, show, remove }: Source) {
  /** What was read since the device is back. */
  let current: readonly Stretch[] = [];
  /** The request under way. */
  let reading: object | null = null;

  const note = (stretch: Pick<Stretch, 'oldestId' | 'newestId'>) => {
    current = addStretch(current, { ...stretch, cursor: null });
  };

  const noteRead = (page: readonly Message[], { isNewest = false } = {}) => {
    const range = rangeOf(page);
    if (range) note(isNewest ? { ...range, newestId: null } : range);
  };

  /** Call this when events may have been missed. Answers that were asked for before are dropped. */
  const doubtAll = () => {
    current = [];
    reading = null;
  };

  /** Reads the first outdated one of these messages again, together with those around it. */
  const refresh = async (nearbyIds: () => readonly string[]): Promise<void> => {
    // The newest page comes first.
    if (reading || current.length === 0) return;
    const isLoaded = (messageId: string) => messages().some(({ id }) => id === messageId);
    const messageId = nearbyIds().find((id) => isNumericId(id) && !isWithin(current, id) && isLoaded(id));
    if (!messageId) return;

    const request = {};
    reading = request;
    const answer = await loadAround(messageId).catch((error: unknown) => ({ error }));
    if (reading !== request) return;
    reading = null;
    if (!('error' in answer)) {
      noteRead(answer.messages);
      note({ oldestId: messageId, newestId: messageId });
      show(answer);
    } else if (errorStatus(answer.error) === 404) remove(messageId);
    // Without an answer, the next move of the reader tries again.
    else if (isRefused(answer.error)) note({ oldestId: '0', newestId: null });
  };

  return { noteRead, doubtAll, refresh };
}
