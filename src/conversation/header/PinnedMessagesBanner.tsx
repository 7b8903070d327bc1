/*
 * Draws one pin out of those that belong to the open view and lets the user step through the
 * others. The chat first gets its loaded pinned messages, then its pins are filtered for the chat
 * or for one post, and the index and the decrypted texts are both worked out from that filtered
 * list.
 */
import { type CSSProperties, useMemo } from 'react';
import type { Chat } from '../../core/records/chat';
import { cn } from '../../ui/cn';
import { IconBtn } from '../../ui/controls/IconBtn';
import {
  pinnedLine,
  pinnedMessagesForThread,
  useChatWithPinnedMessages,
  useDecryptedPins,
  usePinnedBannerIndex,
} from './pinned-messages';
import styles from './HeaderBars.module.css';

interface PinnedMessagesBannerProps {
  chat: Chat;
  /** The post whose comments are open. */
  parentMessageId: string | null;
  /** Hides the banner for a while. Afterwards it shows the same pin again. */
  isHidden: boolean;
  onOpen: (messageId: string) => void;
  /** Missing when the user may not unpin messages. */
  onUnpin?: (messageId: string) => void;
}

/** Shows the pinned messages one at a time. A press leads to the shown message. */
export function PinnedMessagesBanner(props: PinnedMessagesBannerProps) {
  const { parentMessageId, isHidden, onOpen, onUnpin } = props;
  const chat = useChatWithPinnedMessages(props.chat);
  // The memo keeps the same array while the chat and the post stay the same. useDecryptedPins
  // depends on that identity: a new array on each render would start the decryption again each
  // time.
  const pins = useMemo(() => pinnedMessagesForThread(chat, parentMessageId), [chat, parentMessageId]);
  const { index, step } = usePinnedBannerIndex(pins);
  const decrypted = useDecryptedPins(chat.peerId, pins);
  const pin = pins[index];
  // Must stay below the hooks, whose order has to be the same on each render. It also means that
  // the index survives while the banner is hidden. An empty list gives index 0 and no pin, so
  // nothing is drawn.
  if (!pin || isHidden) return null;
  // Also guards the division for --passed, which would be 0 / 0 with a single pin. With three pins
  // the value goes 0, 0.5, 1.
  const hasMore = pins.length > 1;
  return (
    <div className={styles.pinned}>
      <span className={styles.strip} aria-hidden>
        <span className={styles.bars} style={{ '--passed': hasMore ? index / (pins.length - 1) : 0 } as CSSProperties}>
          {pins.map(({ id }) => (
            <i key={id} className={cn(id === pin.id && styles.on)} />
          ))}
        </span>
      </span>
      <button type="button" className={styles.pin} onClick={() => onOpen(pin.id)}>
        <b>{hasMore ? `Закреплённое ${index + 1}/${pins.length}` : 'Закреплённое'}</b>
        <span>{pinnedLine(chat, pin, decrypted.get(pin.id))}</span>
      </button>
      {hasMore && (
        <>
          <IconBtn icon="chev-down" title="Предыдущее" size={16} className={styles.up} onClick={() => step(-1)} />
          <IconBtn icon="chev-down" title="Следующее" size={16} onClick={() => step(1)} />
        </>
      )}
      {onUnpin && <IconBtn icon="close" title="Открепить" size={16} onClick={() => onUnpin(pin.id)} />}
    </div>
  );
}
