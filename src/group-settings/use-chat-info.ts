import { useState } from 'react';
import { create } from 'zustand';
import { hasLoginCharacters } from '../chats/login-rules';
import { type Attempt, Refusal } from '../chats/refusals';
import type { Chat } from '../core/records/chat';
import { useChatStore } from '../core/stores/chat-store';
import { entryOf } from '../core/text/values';
import { type ChatInfo, updateChatInfo } from './group-settings-api';

/** What the user has typed, by chat. It outlives the settings, so that a press beside them loses nothing. */
const useTyped = create<Readonly<Record<string, Partial<ChatInfo>>>>()(() => ({}));
const NOTHING: Partial<ChatInfo> = {};

/**
 * The name, login and description while the user edits them. Only edited fields are saved. The others follow the chat,
 * because several admins may change it at the same time.
 */
export function useChatInfo(chat: Chat, attempt: Attempt) {
  const typed = useTyped((chats) => entryOf(chats, chat.id)) ?? NOTHING;
  const setTyped = (edit: (now: Partial<ChatInfo>) => Partial<ChatInfo>) =>
    useTyped.setState((chats) => ({ [chat.id]: edit(entryOf(chats, chat.id) ?? NOTHING) }));
  const [isSaving, setSaving] = useState(false);
  const stored = { title: chat.name, login: chat.login ?? '', description: chat.description ?? '' };
  const shown: ChatInfo = { ...stored, ...typed };

  const change = (field: keyof ChatInfo, text: string) =>
    setTyped(({ [field]: _before, ...others }) => (text === stored[field] ? others : { ...others, [field]: text }));

  const save = async () => {
    if (isSaving || !shown.title.trim()) return;
    setSaving(true);
    await attempt(async () => {
      if (typed.login && !hasLoginCharacters(typed.login)) throw new Refusal('Login: только a-z, 0-9 и _');
      const saved = await updateChatInfo(chat.id, typed);
      if (saved) useChatStore.getState().upsertChat(saved);
      setTyped((now) => withoutSaved(now, typed));
    });
    setSaving(false);
  };

  return { shown, change, save, isSaving };
}

/** Text that the user has typed during the request still has to be saved. */
const withoutSaved = (now: Partial<ChatInfo>, saved: Partial<ChatInfo>): Partial<ChatInfo> =>
  Object.fromEntries(Object.entries(now).filter(([field, text]) => text !== saved[field as keyof ChatInfo]));
