import { useState } from 'react';
import { hasLoginCharacters } from '../chats/login-rules';
import { type Attempt, Refusal } from '../chats/refusals';
import type { Chat } from '../core/records/chat';
import { useChatStore } from '../core/stores/chat-store';
import { type ChatInfo, updateChatInfo } from './group-settings-api';

/**
 * Name, login and description while somebody changes them. Only what was typed is saved, everything else follows the
 * chat: several people may run it, and each sees at once what the others have changed.
 */
export function useChatInfo(chat: Chat, attempt: Attempt) {
  const [typed, setTyped] = useState<Partial<ChatInfo>>({});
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

/** What was typed while the rest was on its way is still to be saved. */
const withoutSaved = (now: Partial<ChatInfo>, saved: Partial<ChatInfo>): Partial<ChatInfo> =>
  Object.fromEntries(Object.entries(now).filter(([field, text]) => text !== saved[field as keyof ChatInfo]));
