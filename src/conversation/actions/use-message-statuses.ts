/*
 * Reads a group's statuses and saves the user's marks on a message. The hook joins three sources:
 * the queried list of statuses, the entries that the chat store holds for the message, and a
 * shared list of marks being saved. A toggle goes through markMessage, which hands the local
 * change and the request together to messageChanges and turns a failure into a toast and a false
 * result. The local change is computed by withOwnMark, which leaves its input untouched.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { create } from 'zustand';
import { messageOf } from '../../core/api/api-errors';
import { ownKey, readAnew } from '../../core/api/query-client';
import { onChatEvents } from '../../core/realtime/chat-news';
import type { ChatMessageStatus } from '../../core/records/chat-topics';
import type { Message, MessageStatusEntry } from '../../core/records/message';
import { findMessage, messageChanges, useChatStore } from '../../core/stores/chat-store';
import { patched } from '../../core/stores/record-changes';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { loadMessageStatuses } from '../../group-settings/labels/labels-api';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { setMessageStatus } from '../conversation-api';

/** The marks that are being saved. The user may close the dialog and open it again meanwhile. */
const useSaving = create<{ marks: readonly string[] }>(() => ({ marks: [] }));

const statusesKey = (chatId: string) => ownKey('message-statuses', chatId);

/** The statuses of a group, and the ones that the user has set on a message. */
export function useMessageStatuses(chatId: string, messageId: string) {
  const statuses = useQuery({
    queryKey: statusesKey(chatId),
    queryFn: () => loadMessageStatuses(chatId),
    staleTime: 0,
  });
  // News of the chat makes the query read its list again, so an open dialog follows changes made
  // elsewhere.
  useEffect(() => onChatEvents(chatId, () => void readAnew(statusesKey(chatId))), [chatId]);
  const entries = useChatStore(() => findMessage(chatId, messageId)?.messageStatuses);
  const userId = Number(getSignedInUserId());
  const { marks } = useSaving();

  const isSaving = (status: ChatMessageStatus): boolean => marks.includes(markOf(messageId, status));

  // Entries have numeric ids while a status has a string id, hence the conversion before
  // comparing.
  const isActive = (status: ChatMessageStatus): boolean =>
    entries?.some(({ id, userIds }) => String(id) === status.id && userIds.includes(userId)) ?? false;

  // The direction comes from the entries of the last render, so two calls before the next render
  // ask for the same state, not for opposite ones.
  const toggle = (status: ChatMessageStatus): Promise<boolean> =>
    markMessage(chatId, messageId, status, !isActive(status));

  return { statuses, isSaving, isActive, toggle };
}

/** Sets or clears the user's mark. Returns true when the service has accepted the change. */
export async function markMessage(
  chatId: string,
  messageId: string,
  status: ChatMessageStatus,
  isSet: boolean,
): Promise<boolean> {
  const userId = Number(getSignedInUserId());
  // The change is a function of the message rather than a finished list, so it builds on the
  // entries of the message it is given.
  const change = patched(({ messageStatuses }: Message) => ({
    messageStatuses: withOwnMark(messageStatuses, status, { userId, isSet }),
  }));
  const mark = markOf(messageId, status);
  useSaving.setState(({ marks }) => ({ marks: [...marks, mark] }));
  try {
    await messageChanges.make([messageId], change, () => setMessageStatus(messageId, status.id, isSet));
    return true;
  } catch (error) {
    const body = messageOf(error, 'Не удалось поставить статус');
    showInAppToast({ title: 'Статус сообщения', body, tone: 'error', chatId });
    return false;
  } finally {
    // Runs after success and failure alike; otherwise the status would look as if it were being
    // saved forever.
    useSaving.setState(({ marks }) => ({ marks: marks.filter((other) => other !== mark) }));
  }
}

/**
 * Message 12 and status 3 give "12:3", so the same status on another message is not shown as being
 * saved.
 */
const markOf = (messageId: string, { id }: ChatMessageStatus): string => `${messageId}:${id}`;

/** The marks on a message after the user has set or cleared one. A status without any marks is left out. */
export function withOwnMark(
  entries: readonly MessageStatusEntry[] = [],
  { id, title, color, createdAt }: ChatMessageStatus,
  { userId, isSet }: { userId: number; isSet: boolean },
): MessageStatusEntry[] {
  const known = entries.find((entry) => String(entry.id) === id);
  const entry = known ?? { id: Number(id), title, color, count: 0, userIds: [], createdAt: createdAt ?? null };
  // Setting a mark that is already there, or clearing one that is not, leaves the count alone, so
  // one user is never counted twice.
  if (entry.userIds.includes(userId) === isSet) return [...entries];
  const userIds = isSet ? [...entry.userIds, userId] : entry.userIds.filter((other) => other !== userId);
  // With count 2 and users 5 and 7, clearing the mark of 5 gives count 1 and user 7. The floor
  // keeps a count of 0 from becoming negative.
  const changed = { ...entry, userIds, count: Math.max(0, entry.count + (isSet ? 1 : -1)) };
  // A known entry keeps its place in the list; a new one goes to the end.
  const all = known ? entries.map((other) => (other === known ? changed : other)) : [...entries, changed];
  return all.filter(({ count }) => count > 0);
}
