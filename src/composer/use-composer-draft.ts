import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { readLocalValue, storeLocalValue } from '../platform/local-storage';
import { useDraftsStore } from './drafts-store';
import type { TextField } from './use-text-field';

const SAVE_DELAY_MS = 400;
const PENDING_SHARE_KEY = 'chat-pending-share';

export interface ComposerDraft {
  /** After a change by the user: keeps the text a moment later, or when the user leaves. */
  noteChange: () => void;
  /** Keeps a waiting change now. */
  save: () => void;
  /** After a send: the chat has no draft any more. */
  clear: () => void;
  /** Puts a text that was not sent before what has been written since. */
  giveBack: (text: string) => void;
}

/** Keeps what the user writes in a chat until it is sent, and brings what was written on another device. */
export function useComposerDraft(chatId: string, field: TextField, isEditing: boolean): ComposerDraft {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isTouched = useRef(false);

  const save = () => {
    if (timer.current === undefined) return;
    clearTimeout(timer.current);
    timer.current = undefined;
    useDraftsStore.getState().setDraft(chatId, field.read());
  };
  const noteChange = () => {
    isTouched.current = true;
    clearTimeout(timer.current);
    timer.current = setTimeout(save, SAVE_DELAY_MS);
  };
  const clear = () => {
    clearTimeout(timer.current);
    timer.current = undefined;
    isTouched.current = false;
    useDraftsStore.getState().clearDraft(chatId);
  };
  const giveBack = (text: string) => {
    const { drafts, setDraft } = useDraftsStore.getState();
    const writtenSince = field.ref.current ? field.read() : drafts[chatId];
    const both = writtenSince ? `${text}\n${writtenSince}` : text;
    isTouched.current = true;
    field.write(both);
    setDraft(chatId, both);
  };

  const load = useEffectEvent(() => field.write(useDraftsStore.getState().drafts[chatId] ?? takePendingShare()));
  const saveLast = useEffectEvent(save);
  const takeRemote = useEffectEvent((draft: string) => {
    if (!isTouched.current && !isEditing) field.write(draft);
  });

  // A layout effect, since its clean-up still finds the text in the field.
  useLayoutEffect(() => {
    load();
    return () => saveLast();
  }, [chatId]);

  useEffect(() => {
    const handleLeave = () => saveLast();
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

  return { noteChange, save, clear, giveBack };
}

/** A text that was handed over for the next chat without a draft. */
function takePendingShare(): string {
  const text = readLocalValue(PENDING_SHARE_KEY);
  if (text !== null) storeLocalValue(PENDING_SHARE_KEY, null);
  return text ?? '';
}
