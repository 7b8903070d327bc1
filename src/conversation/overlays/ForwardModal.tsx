import { useState } from 'react';
import { useToastIfLeft } from '../../ui/layers/refusals';
import { ChatName } from '../../chats/ChatName';
import { useSteadyChats } from '../../chats/use-steady-chats';
import { messageOf } from '../../core/api/api-errors';
import type { Chat } from '../../core/records/chat';
import { holdPage } from '../../platform/browser/page-hold';
import { Announced } from '../../ui/controls/Announced';
import { HiddenNews } from '../../ui/controls/HiddenNews';
import { Notice } from '../../ui/controls/Notice';
import { SearchInput } from '../../ui/controls/SearchInput';
import { ToggleLine } from '../../ui/controls/Toggle';
import { Modal } from '../../ui/layers/Modal';
import { Avatar } from '../../ui/look/Avatar';
import { TCIcon } from '../../ui/look/TCIcon';
import { type ForwardRequest, forwardTo } from './forward-to';
import styles from './ForwardModal.module.css';

interface ForwardModalProps extends ForwardRequest {
  onClose: () => void;
}

const NOT_FORWARDED = 'Не удалось переслать сообщение';

/** Forwards messages. Each press on a chat sends them there, also if the dialog is closed before its turn. */
export function ForwardModal({ chatId, messageIds, onClose }: ForwardModalProps) {
  const [search, setSearch] = useState('');
  const [hideSender, setHideSender] = useState(false);
  const [waitingIds, setWaitingIds] = useState<readonly string[]>([]);
  const [doneIds, setDoneIds] = useState<readonly string[]>([]);
  const [error, setError] = useState('');
  const toastIfLeft = useToastIfLeft();
  const { chats, follow, sharedNames } = useSteadyChats();
  const shown = search.trim() ? chats.filter(({ name }) => name.toLowerCase().includes(search.toLowerCase())) : chats;

  const forward = async (chat: Chat) => {
    if (waitingIds.includes(chat.id) || doneIds.includes(chat.id)) return;
    const holder = `forward ${chat.id}`;
    setWaitingIds((ids) => [...ids, chat.id]);
    setError('');
    // The device has not stored what is being forwarded.
    void holdPage(true, holder);
    try {
      const targetId = await forwardTo(chat, { chatId, messageIds }, hideSender);
      follow(chat.id, targetId);
      setDoneIds((ids) => [...ids, targetId]);
    } catch (failure) {
      setError(messageOf(failure, NOT_FORWARDED));
      toastIfLeft(`${NOT_FORWARDED}: ${chat.name}`, failure);
    } finally {
      void holdPage(false, holder);
      setWaitingIds((ids) => ids.filter((id) => id !== chat.id));
    }
  };

  const count = messageIds.length;
  return (
    <Modal
      title={`Переслать ${count > 1 ? `${count} сообщений` : 'сообщение'}`}
      className={styles.dialog}
      onClose={onClose}
    >
      <ToggleLine on={hideSender} onChange={setHideSender} label="Скрыть отправителя" className={styles.hideSender}>
        Скрыть отправителя
      </ToggleLine>
      <SearchInput
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the user searches for a chat next
        autoFocus
        placeholder="Поиск чатов"
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      {error && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
      <HiddenNews>{doneIds.length > 0 && `Отправлено: ${doneIds.length}`}</HiddenNews>
      <div className={styles.targets}>
        <Announced>{shown.length === 0 && <Notice state="empty" title="Нет чатов" />}</Announced>
        {shown.map((chat) => (
          <button key={chat.id} type="button" className={styles.target} onClick={() => void forward(chat)}>
            <Avatar chat={chat} size={36} />
            <ChatName chat={chat} isNamesake={sharedNames.has(chat.name)} />
            {waitingIds.includes(chat.id) && <span>…</span>}
            {doneIds.includes(chat.id) && <TCIcon name="check" size={18} label="Отправлено" />}
          </button>
        ))}
      </div>
    </Modal>
  );
}
