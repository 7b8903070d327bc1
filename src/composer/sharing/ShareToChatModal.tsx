/*
 * Offers the chats the user may write to, narrowed by the search, as a list of buttons. A click
 * leads to `handleChoose`, which closes the dialog, opens the chat and only then hands over the
 * content: through `passToComposer` if there are files, otherwise straight to sending. The dialog
 * is closed by then, so problems have to show up elsewhere, in a toast or in the chat.
 */
import { useRef, useState } from 'react';
import { ChatName } from '../../chats/ChatName';
import { useSteadyChats } from '../../chats/use-steady-chats';
import type { Chat } from '../../core/records/chat';
import { mayWrite } from '../../core/records/chat-rights';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { searchable } from '../../core/text/searchable';
import { Announced } from '../../ui/controls/Announced';
import { Notice } from '../../ui/controls/Notice';
import { SearchInput } from '../../ui/controls/SearchInput';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { Modal } from '../../ui/layers/Modal';
import { Avatar } from '../../ui/look/Avatar';
import { TCIcon } from '../../ui/look/TCIcon';
import { makeClientId, sendConversationMessage } from '../sending/send-conversation-message';
import { passToComposer, readFileRef } from './shared-files';
import styles from './ShareToChatModal.module.css';

/**
 * The limit applies after the search, so with 250 matches the first 100 are listed and a narrower
 * search brings up the others.
 */
const MAX_CHATS = 100;
/**
 * Shortens only the preview in the dialog. The chat gets the whole text.
 */
const SHOWN_TEXT = 80;

interface ShareToChatModalProps {
  /**
   * The files are raw records here. `readFileRef` gives them defaults, for example the name "file"
   * if there is none.
   */
  share: { text?: string; files?: readonly Record<string, unknown>[] };
  onClose: () => void;
  onOpenChat: (chatId: string) => void;
}

/**
 * Lets the user choose a chat for shared content. A text is sent at once. Files wait in the composer, so that the user
 * can check them.
 */
export function ShareToChatModal({ share: { text = '', files = [] }, onClose, onOpenChat }: ShareToChatModalProps) {
  const [search, setSearch] = useState('');
  const { chats, sharedNames } = useSteadyChats();
  // A ref changes at once, without waiting for a render, so a quick second click cannot share the
  // content twice. It is never reset: one dialog serves one choice, even if that fails.
  const isChosen = useRef(false);
  // Search and chat names go through the same conversion, so they are compared in the same form.
  const wanted = searchable(search.trim());
  const shown = chats
    .filter((chat) => !chat.archived && mayWrite(chat) && searchable(chat.name).includes(wanted))
    .slice(0, MAX_CHATS);

  const handleChoose = (chat: Chat) => {
    if (isChosen.current) return;
    isChosen.current = true;
    onClose();
    const { id } = chat;
    // The listed chat may be absent from the store. It is added before `onOpenChat`, which gets
    // nothing but the id.
    if (!findChat(id)) useChatStore.getState().upsertChat(chat);
    onOpenChat(id);
    // Catches what is thrown at once. The sending is not awaited, so its later failure does not
    // arrive here.
    try {
      // With files, the text goes along to the composer and is not sent by itself. With neither
      // files nor text, the chat is merely opened.
      if (files.length > 0) passToComposer(id, text, files.map(readFileRef));
      // A failed message stays in the chat and shows its error there.
      else if (text.trim())
        void sendConversationMessage(id, { text: text.trim(), clientId: makeClientId({ origin: 'share' }) });
    } catch (error) {
      // The time in the id keeps the toasts of separate failures apart.
      showInAppToast({
        id: `share-error-${Date.now()}`,
        title: 'Поделиться',
        body: (error as Error).message || 'Не удалось отправить',
        tone: 'error',
      });
    }
  };

  // The summary joins only the parts that exist: two files with the text "Привет" give "2 файл(ов)
  // · Привет".
  return (
    <Modal title="Переслать в чат" className={styles.dialog} isKept onClose={onClose}>
      <p className={styles.summary}>
        <TCIcon name={files.length > 0 ? 'doc' : 'share'} size={18} />
        <span>
          {[files.length > 0 && `${files.length} файл(ов)`, text.trim().slice(0, SHOWN_TEXT)]
            .filter(Boolean)
            .join(' · ')}
        </span>
      </p>
      <SearchInput
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the user searches for a chat next
        autoFocus
        placeholder="Поиск чата..."
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      <div className={styles.chats}>
        <Announced>{shown.length === 0 && <Notice state="empty" title="Чаты не найдены" />}</Announced>
        {shown.map((chat) => (
          <button key={chat.id} type="button" className={styles.chat} onClick={() => handleChoose(chat)}>
            <Avatar chat={chat} size={42} />
            <ChatName chat={chat} isNamesake={sharedNames.has(chat.name)} />
          </button>
        ))}
      </div>
    </Modal>
  );
}
