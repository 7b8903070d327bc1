/*
 * Fetches the readers of one message when the dialog opens and lists them with face and name. An
 * empty answer gets a notice of its own.
 */
import { useQuery } from '@tanstack/react-query';
import { ownKey } from '../../core/api/query-client';
import { Face } from '../../people/Face';
import { Notice, QueryNotice } from '../../ui/controls/Notice';
import { Modal } from '../../ui/layers/Modal';
import { fetchReaders } from '../conversation-api';
import styles from './SeenByDialog.module.css';

interface SeenByDialogProps {
  chatId: string;
  messageId: string;
  onClose: () => void;
}

/** Who has read a message. */
export function SeenByDialog({ chatId, messageId, onClose }: SeenByDialogProps) {
  const readers = useQuery({
    queryKey: ownKey('readers', messageId),
    queryFn: () => fetchReaders(chatId, messageId),
    // An earlier answer would say that nobody else has read it since.
    gcTime: 0,
  });
  // No data means that the first request is still running or has failed, so QueryNotice and the
  // list never appear together. If a later request fails, the query keeps its earlier data and the
  // list stays.
  return (
    <Modal title="Прочитали" className={styles.dialog} onClose={onClose}>
      {!readers.data && <QueryNotice query={readers} failure="Не удалось загрузить" />}
      {readers.data?.length === 0 && <Notice state="empty" title="Никто ещё не прочитал" />}
      <ul className={styles.readers}>
        {readers.data?.map(({ id, name, avatar }) => (
          <li key={id}>
            <Face id={id} name={name} initials={name.charAt(0).toUpperCase()} avatar={avatar} size={36} />
            <span>{name}</span>
          </li>
        ))}
      </ul>
    </Modal>
  );
}
