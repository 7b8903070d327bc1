/*
 * Shows one pinned message out of those that belong to the chat or the open thread, and lets the
 * user step through them. The same list feeds the index, the decrypted texts and the row of bars,
 * so all of them speak of the same pins.
 */
import { useMemo } from 'react';
import type { Chat } from '../core/records/chat';
import { cn } from '../ui/cn';
import { IconBtn } from '../ui/IconBtn';
import { pinnedLine, pinnedMessagesForThread, useDecryptedPins, usePinnedBannerIndex } from './pinned-messages';
import styles from './HeaderBars.module.css';

interface PinnedMessagesBannerProps {
  chat: Chat;
  /** The post whose comments are open. */
  parentMessageId: string | null;
  onOpen: (messageId: string) => void;
}

/** The pinned messages, one at a time; a press leads to the one that is shown. */
export function PinnedMessagesBanner({ chat, parentMessageId, onOpen }: PinnedMessagesBannerProps) {
  // Kept while the chat and the thread are the same, so that the two hooks below do not receive a
  // new array at every render.
  const pins = useMemo(() => pinnedMessagesForThread(chat, parentMessageId), [chat, parentMessageId]);
  const { index, step } = usePinnedBannerIndex(pins);
  const decrypted = useDecryptedPins(chat.peerId, pins);
  const pin = pins[index];
  // Covers an empty list as well as an index with no pin behind it.
  if (!pin) return null;
  // A single pin gets neither counter nor step buttons. With three pins and index 1 the title
  // reads «Закреплённое 2/3».
  const hasMore = pins.length > 1;
  return (
    <div className={styles.pinned}>
      <span className={styles.bars} aria-hidden>
        {pins.map(({ id }) => (
          <i key={id} className={cn(id === pin.id && styles.on)} />
        ))}
      </span>
      <button type="button" className={styles.pin} onClick={() => onOpen(pin.id)}>
        <b>Закреплённое{hasMore && ` ${index + 1}/${pins.length}`}</b>
        <span>{pinnedLine(chat, pin, decrypted.get(pin.id))}</span>
      </button>
      {hasMore && (
        <>
          <IconBtn icon="chev-down" title="Предыдущее" size={16} className={styles.up} onClick={() => step(-1)} />
          <IconBtn icon="chev-down" title="Следующее" size={16} onClick={() => step(1)} />
        </>
      )}
    </div>
  );
}
