/*
 * Shows the audience of one message. The fetched answer is merged into a list of viewers, and each
 * viewer gets a row with a name, reactions and, if known, the time of reading. Before there is
 * data, QueryNotice takes the place of the list; an empty list has a notice of its own. A press on
 * a row passes the user id to the caller and closes the dialog.
 */
import { useQuery } from '@tanstack/react-query';
import { ownKey } from '../../core/api/query-client';
import { momentFormat } from '../../core/stores/date-formats';
import { Face } from '../../people/Face';
import { Notice, QueryNotice } from '../../ui/controls/Notice';
import { Modal } from '../../ui/layers/Modal';
import { EmojiPicture } from '../../ui/look/EmojiPicture';
import { fetchAudience } from '../conversation-api';
import { mergeAudience, type MessageViewer, viewerInitials, viewerName } from './message-audience';
import styles from './MessageInfoModal.module.css';

interface MessageInfoModalProps {
  chatId: string;
  messageId: string;
  onOpenUserProfile?: (userId: string) => void;
  onClose: () => void;
}

/** Shows who has read a message, when, and who has reacted how. */
export function MessageInfoModal({ chatId, messageId, onOpenUserProfile, onClose }: MessageInfoModalProps) {
  // With a gcTime of 0 the answer leaves the cache once the dialog is closed, so the next opening
  // does not begin with an old list of viewers.
  const viewers = useQuery({
    queryKey: ownKey('audience', messageId),
    // The merge happens before caching, so the length of the data is the number of viewers in the
    // heading.
    queryFn: async () => mergeAudience(await fetchAudience(chatId, messageId)),
    gcTime: 0,
  });
  // The callback is optional. Without it a press only closes the dialog.
  const openProfile = (userId: string) => {
    onOpenUserProfile?.(userId);
    onClose();
  };
  return (
    <Modal title="Просмотры" className={styles.dialog} onClose={onClose}>
      {!viewers.data && <QueryNotice query={viewers} failure="Не удалось загрузить" />}
      {viewers.data && <h3 className={styles.count}>{`Просмотрели · ${viewers.data.length}`}</h3>}
      {viewers.data?.length === 0 && <Notice state="empty" title="Пока никто не просмотрел" />}
      <ul>
        {viewers.data?.map((viewer) => (
          <li key={viewer.id}>
            <button type="button" className={styles.viewer} onClick={() => openProfile(viewer.id)}>
              <Viewer {...viewer} />
            </button>
          </li>
        ))}
      </ul>
    </Modal>
  );
}

function Viewer(viewer: MessageViewer) {
  const { id, avatar, readAt, reactions } = viewer;
  const name = viewerName(viewer);
  // A missing and an unreadable time both end as NaN, and the row then leaves out the line about
  // reading.
  const readTime = readAt ? Date.parse(readAt) : Number.NaN;
  return (
    <>
      <Face id={id} name={name} initials={viewerInitials(viewer)} avatar={avatar} size={36} />
      <span className={styles.text}>
        <b>{name}</b>
        {!Number.isNaN(readTime) && <span>Прочитано {READ_TIME.format(readTime)}</span>}
      </span>
      {reactions.map((emoji) => (
        <EmojiPicture key={emoji} emoji={emoji} size={20} />
      ))}
    </>
  );
}

/**
 * Viewer stands above this constant but reads it only while rendering, when the module has been
 * fully evaluated.
 */
const READ_TIME = momentFormat({
  day: '2-digit',
  month: '2-digit',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});
