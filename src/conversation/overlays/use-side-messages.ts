import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { useToastIfLeft } from '../../ui/layers/refusals';
import { messageOf } from '../../core/api/api-errors';
import { ownKey } from '../../core/api/query-client';
import type { Message } from '../../core/records/message';
import { findChat } from '../../core/stores/chat-store';
import { confirmAction } from '../../ui/layers/confirm-action';
import { useFollowedCopies } from '../use-followed-copies';
import { subjectOf } from './message-questions';

interface SideMessagesOptions {
  chatId: string;
  /** Identifies the list among those of the chat. */
  name: string;
  load: (chatId: string) => Promise<Message[]>;
  /** The question to the user before a message is removed from the list. */
  question: string;
  /** Removes the message from the list on the service. */
  remove: (chatId: string, message: Message) => Promise<unknown>;
  /** The error text for a failed removal, unless the service sends its own. */
  failure: string;
}

export type SideMessages = ReturnType<typeof useSideMessages>;

/** A list of messages apart from the history. It is loaded at every opening, and then only when the user asks. */
export function useSideMessages({ chatId, name, load, question, remove, failure }: SideMessagesOptions) {
  const client = useQueryClient();
  const queryKey = ownKey(name, chatId);
  const query = useQuery({ queryKey, queryFn: () => load(chatId), gcTime: 0, staleTime: 'static' });
  useFollowedCopies<Message>(chatId, queryKey, (_copy, message) => message);
  const [removingIds, setRemovingIds] = useState<readonly string[]>([]);
  const [refusal, setRefusal] = useState<string | null>(null);
  const toastIfLeft = useToastIfLeft();

  const reload = () => {
    setRefusal(null);
    void query.refetch();
  };
  const removeMessage = async (message: Message) => {
    const chat = findChat(chatId);
    const subject = chat && subjectOf(chat, { about: 'deletion', message });
    if (!(await confirmAction(question, undefined, subject))) return;
    setRemovingIds((ids) => [...ids, message.id]);
    try {
      await remove(chatId, message);
      // An answer that is still on its way would bring the message back.
      await client.cancelQueries({ queryKey });
      client.setQueryData<Message[]>(queryKey, (messages) => messages?.filter(({ id }) => id !== message.id));
    } catch (error) {
      setRefusal(messageOf(error, failure));
      toastIfLeft(failure, error);
    } finally {
      setRemovingIds((ids) => ids.filter((id) => id !== message.id));
    }
  };
  return { query, refusal, removingIds, reload, remove: removeMessage };
}
