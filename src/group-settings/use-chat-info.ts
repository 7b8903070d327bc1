import { useEffect, useEffectEvent, useState } from 'react';
import { create } from 'zustand';
import { hasLoginCharacters } from '../chats/login-rules';
import { Refusal } from '../ui/layers/refusals';
import type { Refusals } from '../ui/layers/use-refusals';
import { isRefused } from '../core/api/api-errors';
import { saves } from '../core/api/save-over';
import type { Chat } from '../core/records/chat';
import { useChatStore } from '../core/stores/chat-store';
import { isSameData } from '../core/text/same-data';
import { entryOf } from '../core/text/values';
import { type ChatInfo, updateChatInfo } from './group-settings-api';

/** Edited fields. */
type Typed = Partial<ChatInfo>;

const NOTHING: Typed = {};

/**
 * What the user has typed and not saved, by chat. A press beside the settings must not lose a long text. But nobody
 * remembers it later, so it returns to its field only when the user asks for it.
 */
const useUnsaved = create<Readonly<Record<string, Typed>>>()(() => ({}));

const changeUnsaved = (chatId: string, change: (unsaved: Typed) => Typed): void =>
  useUnsaved.setState((chats) => ({ [chatId]: change(entryOf(chats, chatId) ?? NOTHING) }));

/**
 * The name, login and description while the user edits them. Only edited fields are saved. The others follow the chat,
 * because several admins may change it at the same time.
 */
export function useChatInfo(chat: Chat, { attempt, forget }: Refusals) {
  const [typed, setTyped] = useState(NOTHING);
  /** Whether the service has refused the edited fields. */
  const [wasRefused, setWasRefused] = useState(false);
  /** The edited fields that are on their way to the service. */
  const [sending, setSending] = useState<Typed | null>(null);
  const isSaving = sending !== null && isSameData(sending, typed);
  const stored = { title: chat.name, login: chat.login ?? '', description: chat.description ?? '' };
  const shown: ChatInfo = { ...stored, ...typed };
  const unsaved = without(useUnsaved((chats) => entryOf(chats, chat.id)) ?? NOTHING, stored);

  // A chat needs a name. An empty one would come back with the other texts, and none of them could be saved.
  const putAside = (fields: Typed) =>
    changeUnsaved(chat.id, (known) => ({ ...known, ...without(fields, { title: '' }) }));
  const leave = useEffectEvent(() => putAside(typed));
  useEffect(() => () => leave(), []);

  const change = (field: keyof ChatInfo, text: string) => {
    // What was refused can be corrected or sent again, but must not go along with something else.
    const isGivenUp = wasRefused && !(field in typed);
    if (isGivenUp) putAside(typed);
    setWasRefused(false);
    // During a save, the stored text is about to change.
    const known = sending ? NOTHING : stored;
    setTyped((now) => without({ ...(isGivenUp ? NOTHING : now), [field]: text }, known));
  };

  const save = async () => {
    if (isSaving) return;
    if (Object.keys(typed).length === 0) return forget();
    setSending(typed);
    const failure = await attempt(async () => {
      if (typed.login && !hasLoginCharacters(typed.login)) throw new Refusal('Login: только a-z, 0-9 и _');
      const saved = await saves.take([`chat ${chat.id}`], () => updateChatInfo(chat.id, typed));
      if (saved) useChatStore.getState().upsertChat(saved);
      // Text that the user has typed during the request still has to be saved.
      setTyped((now) => without(now, typed));
      changeUnsaved(chat.id, (known) => without(known, typed));
      // An earlier save may have failed after this one was begun.
      forget();
    });
    setWasRefused(isRefused(failure?.cause));
    setSending((last) => (last === typed ? null : last));
  };

  /** Puts the unsaved texts back into their fields, or forgets them. */
  const settleUnsaved = (isWanted: boolean) => {
    if (isWanted) setTyped((now) => ({ ...unsaved, ...now }));
    changeUnsaved(chat.id, () => NOTHING);
  };

  return { shown, change, save, isSaving, unsaved, settleUnsaved };
}

/** The fields whose text is not the same in both. */
const without = (typed: Typed, others: Typed): Typed =>
  Object.fromEntries(Object.entries(typed).filter(([field, text]) => text !== others[field as keyof ChatInfo]));
