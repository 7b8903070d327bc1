import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { Chat } from '../core/records/chat';
import { watchSignedInUser } from '../core/signed-in-user';
import { findChat } from '../core/stores/chat-store';
import { readLocalValue, storeLocalValue } from '../platform/local-storage';
import { useDraftsStore } from './drafts-store';
import { isPlaceholderChat } from './sending/real-chat';
import type { TextField } from './use-text-field';

const SAVE_DELAY_MS = 400;
const PENDING_SHARE_KEY = 'chat-pending-share';

export interface ComposerDraft {
  /** After a change by the user: keeps the text a moment later, or when the user leaves. */
  noteChange: () => void;
  /** Keeps a waiting change now. */
  save: () => void;
  /** The text is on its way. Where it has no place in the outbox yet, it stays kept here. */
  handOver: () => void;
  /** The text has arrived. */
  forget: (text: string) => void;
  /** The text was not sent: it stands before what has been written since. */
  giveBack: (text: string) => void;
}

/** Keeps what the user writes in a chat until it is sent, and brings what was written on another device. */
export function useComposerDraft(chat: Chat, field: TextField, isEditing: boolean): ComposerDraft {
  const { id: chatId } = chat;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isTouched = useRef(false);
  const [isSameUser] = useState(watchSignedInUser);
  const keep = (text: string) => {
    if (isSameUser()) useDraftsStore.getState().setDraft(chatId, text);
  };

  const save = () => {
    if (timer.current === undefined) return;
    clearTimeout(timer.current);
    timer.current = undefined;
    keep(field.read());
  };
  const noteChange = () => {
    isTouched.current = true;
    clearTimeout(timer.current);
    timer.current = setTimeout(save, SAVE_DELAY_MS);
  };
  const handOver = () => {
    if (isPlaceholderChat(chatId)) save();
    else keep('');
    clearTimeout(timer.current);
    timer.current = undefined;
    isTouched.current = false;
  };
  const forget = (text: string) => {
    if (isPlaceholderChat(chatId) && useDraftsStore.getState().drafts[chatId] === text) keep('');
  };
  const giveBack = (text: string) => {
    const writtenSince = field.ref.current ? field.read() : useDraftsStore.getState().drafts[chatId];
    const both = writtenSince ? `${text}\n${writtenSince}` : text;
    isTouched.current = true;
    field.write(both);
    keep(both);
  };

  const load = useEffectEvent(() => field.write(takeDraft(chat) ?? takePendingShare()));
  const leave = useEffectEvent(() => {
    // The chat was just created with its first message: only what came after that is still unsent.
    if (!findChat(chatId)) keep(field.read());
    else save();
  });
  const handleHiding = useEffectEvent(save);
  const takeRemote = useEffectEvent((draft: string) => {
    if (!isTouched.current && !isEditing) field.write(draft);
  });

  // A layout effect, since its clean-up still finds the text in the field.
  useLayoutEffect(() => {
    load();
    return () => leave();
  }, [chatId]);

  useEffect(() => {
    const handleLeave = () => handleHiding();
    document.addEventListener('visibilitychange', handleLeave);
    window.addEventListener('pagehide', handleLeave);
    const stopFollowing = useDraftsStore.subscribe(({ drafts }, before) => {
      if (drafts[chatId] !== before.drafts[chatId]) takeRemote(drafts[chatId] ?? '');
    });
    return () => {
      document.removeEventListener('visibilitychange', handleLeave);
      window.removeEventListener('pagehide', handleLeave);
      stopFollowing();
    };
  }, [chatId]);

  return { noteChange, save, handOver, forget, giveBack };
}

/** The chat's draft; also one from the time before the chat had its first message, and with it another id. */
function takeDraft({ id, peerId, kind, saved }: Chat): string | undefined {
  const { drafts, setDraft } = useDraftsStore.getState();
  const formerId = saved ? 'saved:pending' : `peer:${peerId}`;
  const former = kind === 'dm' && formerId !== id ? drafts[formerId] : undefined;
  if (!former) return drafts[id];
  const both = [drafts[id], former].filter(Boolean).join('\n');
  setDraft(formerId, '');
  setDraft(id, both);
  return both;
}

/** A text that was handed over for the next chat without a draft. */
function takePendingShare(): string {
  const text = readLocalValue(PENDING_SHARE_KEY);
  if (text !== null) storeLocalValue(PENDING_SHARE_KEY, null);
  return text ?? '';
}
