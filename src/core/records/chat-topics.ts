/** The topics of a group, and the statuses that its members give to messages. */

import { readWrittenText } from '../text/repair-encoding';
import { safeColor } from '../text/safe-color';
import { asRecord, firstOf, recordsOf, toText } from '../text/values';

export interface ChatTopic {
  id: string;
  title: string;
  color: string;
  createdAt?: string;
  /** This user has hidden the topic. */
  hidden: boolean;
}

/** The topics of a group as the user sees them. `allHidden` hides the entry "Все", which shows all topics together. */
export interface TopicList {
  topics: readonly ChatTopic[];
  allHidden: boolean;
}

export interface ChatMessageStatus {
  id: string;
  title: string;
  color: string;
  createdAt?: string;
}

export const readChatTopics = (list: unknown): ChatTopic[] =>
  readEntries(list, '#0075FF').map(({ entry, record }) => ({ ...entry, hidden: Boolean(record.hidden) }));

export function readTopicList(reply: unknown): TopicList {
  const { topics, allHidden } = asRecord(reply);
  return { topics: readChatTopics(topics), allHidden: Boolean(allHidden) };
}

export const readChatMessageStatuses = (list: unknown): ChatMessageStatus[] =>
  readEntries(list, '#00A500').map(({ entry }) => entry);

function readEntries(list: unknown, defaultColor: string) {
  return recordsOf(list).flatMap((record) => {
    const id = toText(record.id);
    if (!id) return [];
    const entry: ChatMessageStatus = {
      id,
      title: readWrittenText(record.title) ?? '',
      color: safeColor(record.color, defaultColor),
      createdAt: toText(firstOf(record, 'createdAt', 'created_at')),
    };
    return { entry, record };
  });
}
