import { useEffect, useRef, useState } from 'react';
import { hasLoginCharacters } from '../chats/login-rules';
import { type Attempt, Refusal, toastRefusal } from '../chats/refusals';
import type { Chat } from '../core/records/chat';
import { useChatStore } from '../core/stores/chat-store';
import { type ChatInfo, updateChatInfo } from './group-settings-api';

/**
 * Changes that could not be saved before the settings were closed, by chat. The settings show them again when they
 * open.
 */
const unsaved = new Map<string, Partial<ChatInfo>>();

/**
 * The name, login and description while the user edits them. Only edited fields are saved. The others follow the chat,
 * because several admins may change it at the same time.
 */
export function useChatInfo(chat: Chat, attempt: Attempt) {
  const [typed, setTyped] = useState<Partial<ChatInfo>>(() => unsaved.get(chat.id) ?? {});
  const [isSaving, setSaving] = useState(false);
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    unsaved.delete(chat.id);
    return () => {
      isShown.current = false;
    };
  }, [chat.id]);
  const stored = { title: chat.name, login: chat.login ?? '', description: chat.description ?? '' };
  const shown: ChatInfo = { ...stored, ...typed };

  const change = (field: keyof ChatInfo, text: string) =>
    setTyped(({ [field]: _before, ...others }) => (text === stored[field] ? others : { ...others, [field]: text }));

  const save = async () => {
    if (isSaving || !shown.title.trim()) return;
    setSaving(true);
    await attempt(async () => {
      if (typed.login && !hasLoginCharacters(typed.login)) throw new Refusal('Login: только a-z, 0-9 и _');
      try {
        const saved = await updateChatInfo(chat.id, typed);
        if (saved) useChatStore.getState().upsertChat(saved);
      } catch (error) {
        if (isShown.current) throw error;
        unsaved.set(chat.id, typed);
        return toastRefusal(chat.name, error);
      }
      setTyped((now) => withoutSaved(now, typed));
    });
    setSaving(false);
  };

  return { shown, change, save, isSaving };
}

/** Text that the user has typed during the request still has to be saved. */
const withoutSaved = (now: Partial<ChatInfo>, saved: Partial<ChatInfo>): Partial<ChatInfo> =>
  Object.fromEntries(Object.entries(now).filter(([field, text]) => text !== saved[field as keyof ChatInfo]));
