/*
 * Reads the user's membership when a group or channel opens, on every return and on request, and
 * writes it to the chat store. Joining goes its own way: it asks the server, overtakes the checks
 * under way, and puts the joined chat in the place of the previewed one. Both share one answer
 * order, which keeps an old answer from undoing a newer state.
 */
import { useEffect, useState } from 'react';
import { useToastIfLeft } from '../ui/layers/refusals';
import { createAnswerOrder } from '../core/answer-order';
import { messageOf } from '../core/api/api-errors';
import { getChat, joinPublicBot, joinPublicChat, startBotChat } from '../core/api/chats-api';
import { getPublicChatPreview } from '../core/api/public-chats';
import { emitAppEvent, onAppEvent } from '../core/events';
import type { Chat } from '../core/records/chat';
import { useChatStore } from '../core/stores/chat-store';
import { onReturn } from '../core/on-return';

const JOIN_FAILED = 'Не удалось вступить. Попробуйте позже.';

interface PublicChatJoin {
  joining: boolean;
  error: string;
  join: () => Promise<void>;
}

/** Keeps the user's membership in a group or channel up to date, and lets a visitor join. */
export function usePublicChatJoin(chat: Chat): PublicChatJoin {
  const { id, kind, privateAccess } = chat;
  const [joining, setJoining] = useState(false);
  const [error, setError] = useState('');
  const [checks] = useState(createAnswerOrder);
  const toastIfLeft = useToastIfLeft();

  useEffect(() => {
    if (kind !== 'group' && kind !== 'channel') return;
    const check = async () => {
      // Checks can overlap, for example on a return during the first one. An answer counts only if
      // nothing was asked or overtaken after it.
      const isNewest = checks.ask();
      const membership = await readMembership(id, privateAccess).catch(() => null);
      // A failed or unknown check leaves the stored membership as it was.
      if (!membership || !isNewest()) return;
      const { isMember, ...fields } = membership;
      useChatStore.getState().setChatMembership(id, isMember, fields);
    };
    void check();
    const stops = [
      onReturn(() => void check()),
      onAppEvent('chat-membership-check', ({ chatId }) => {
        if (chatId === id) void check();
      }),
    ];
    return () => {
      // Drops the answer of a check that still runs when the chat changes or closes.
      checks.overtake();
      for (const stop of stops) stop();
    };
  }, [id, kind, privateAccess, checks]);

  const join = async () => {
    setJoining(true);
    setError('');
    try {
      const joined = await joinPreviewed(chat);
      // The checks under way were asked before the user had joined.
      checks.overtake();
      if (joined) openJoined(chat, joined);
      else setError(JOIN_FAILED);
    } catch (failure) {
      setError(messageOf(failure, JOIN_FAILED));
      toastIfLeft('Не удалось вступить', failure);
    } finally {
      setJoining(false);
    }
  };

  return { joining, error, join };
}

/**
 * A bot without an entity id is joined like a chat, but with false as the second argument.
 */
const joinPreviewed = ({ id, kind, botEntityId }: Chat): Promise<Chat | null> =>
  kind === 'bot' && botEntityId ? joinPublicBot(botEntityId, false) : joinPublicChat(id, kind !== 'bot');

function openJoined(preview: Chat, joined: Chat): void {
  const store = useChatStore.getState();
  store.upsertChat({ ...joined, publicPreview: false, isMember: true });
  // The joined chat can have another id than its preview. It is stored before the event is
  // emitted, and the preview goes last, so at least one of them is in the store throughout.
  if (joined.id !== preview.id) {
    emitAppEvent('chat-replaced', { placeholderId: preview.id, chatId: joined.id });
    store.removeChat(preview.id);
  }
  if (joined.kind !== 'bot') return;
  // After a failure, the user can start the bot by the button in its chat.
  startBotChat(joined.id).catch(() => undefined);
}

/** Null when the membership is unknown: the request had no session, or the answer has no chat. */
async function readMembership(chatId: string, privateAccess: boolean | undefined) {
  if (privateAccess) {
    const chat = await getChat(chatId);
    if (!chat) return null;
    const { myRole, commentsEnabled, subscribers } = chat;
    // A missing `isMember` counts as membership here, while the preview below needs an explicit
    // true.
    return { isMember: chat.isMember !== false, myRole, commentsEnabled, subscribers };
  }
  const preview = await getPublicChatPreview(chatId);
  if (!preview.id || preview.viewerAuthenticated === false) return null;
  const { myRole, commentsEnabled, memberCount } = preview;
  return { isMember: preview.isMember === true, myRole, commentsEnabled, subscribers: memberCount };
}
