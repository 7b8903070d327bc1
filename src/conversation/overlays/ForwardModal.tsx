import { useId, useRef, useState } from 'react';
import { searchable } from '../../core/text/searchable';
import { toastRefusal } from '../../ui/layers/refusals';
import { useIsShown } from '../../ui/hooks/use-is-shown';
import { ChatName } from '../../chats/ChatName';
import { useSteadyChats } from '../../chats/use-steady-chats';
import { messageOf } from '../../core/api/api-errors';
import type { Chat } from '../../core/records/chat';
import { lastingIdOf } from '../../core/records/chat-id';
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

/** What has become of a pressed chat: it waits for its turn, has the messages, or was refused. */
type Outcome = 'waiting' | 'done' | { failure: string };

const NOT_FORWARDED = 'Не удалось переслать сообщение';

/** Forwards messages. Each press on a chat sends them there, also if the dialog is closed before its turn. */
export function ForwardModal({ chatId, messageIds, onClose }: ForwardModalProps) {
  const [search, setSearch] = useState('');
  const [hideSender, setHideSender] = useState(false);
  const [outcomes, setOutcomes] = useState<ReadonlyMap<string, Outcome>>(new Map());
  const isShown = useIsShown();
  const noticeId = useId();
  /** The chats that were refused after the user had closed the dialog. */
  const missed = useRef<string[]>([]);
  const { chats, sharedNames } = useSteadyChats();
  const shown = search.trim() ? chats.filter(({ name }) => searchable(name).includes(searchable(search))) : chats;

  const forward = async (chat: Chat) => {
    const id = lastingIdOf(chat);
    const note = (outcome: Outcome) => setOutcomes((known) => new Map(known).set(id, outcome));
    if (typeof outcomes.get(id) === 'string') return;
    note('waiting');
    // The device has not stored what is being forwarded.
    const holder = `forward ${crypto.randomUUID()}`;
    void holdPage(true, holder);
    try {
      await forwardTo(chat, { chatId, messageIds }, hideSender);
      note('done');
    } catch (failure) {
      note({ failure: messageOf(failure, NOT_FORWARDED) });
      if (isShown.current) return;
      // One notice for all: a few of them would push the others out of sight.
      missed.current.push(chat.name);
      toastRefusal(`${NOT_FORWARDED}: ${missed.current.join(', ')}`, failure, noticeId);
    } finally {
      void holdPage(false, holder);
    }
  };

  const count = messageIds.length;
  const outcomeOf = (chat: Chat) => outcomes.get(lastingIdOf(chat));
  const doneCount = [...outcomes.values()].filter((outcome) => outcome === 'done').length;
  const refusing = chats.filter((chat) => typeof outcomeOf(chat) === 'object').map(({ name }) => name);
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
      <HiddenNews>{doneCount > 0 && `Отправлено: ${doneCount}`}</HiddenNews>
      <HiddenNews>{refusing.length > 0 && `${NOT_FORWARDED}: ${refusing.join(', ')}`}</HiddenNews>
      <div className={styles.targets}>
        <Announced>{shown.length === 0 && <Notice state="empty" title="Нет чатов" />}</Announced>
        {shown.map((chat) => (
          <Target
            key={lastingIdOf(chat)}
            chat={chat}
            isNamesake={sharedNames.has(chat.name)}
            outcome={outcomeOf(chat)}
            onPress={() => void forward(chat)}
          />
        ))}
      </div>
    </Modal>
  );
}

interface TargetProps {
  chat: Chat;
  isNamesake: boolean;
  outcome: Outcome | undefined;
  onPress: () => void;
}

/** A refusal stands in its row. A line above the rows would move them, and the next press would reach the wrong chat. */
const Target = ({ chat, isNamesake, outcome, onPress }: TargetProps) => (
  <button type="button" className={styles.target} onClick={onPress}>
    <Avatar chat={chat} size={36} />
    <span className={styles.about}>
      <ChatName chat={chat} isNamesake={isNamesake} />
      {typeof outcome === 'object' && <span className={styles.failure}>{outcome.failure}</span>}
      {/* A check mark alone looks like a choice that could still be taken back. */}
      {outcome === 'done' && <span className={styles.done}>Отправлено</span>}
    </span>
    {outcome === 'waiting' && <span>…</span>}
    {outcome === 'done' && <TCIcon name="check" size={18} />}
  </button>
);
