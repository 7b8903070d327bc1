import { useStore } from 'zustand';
import { Counter } from '../../ui/controls/Counter';
import { TCIcon } from '../../ui/look/TCIcon';
import { shielded } from '../../ui/second-press';
import { endJump } from '../scroll/jump-to-message';
import type { ConversationView } from '../view/conversation-view';
import styles from './ListOverlays.module.css';

/** Leads back to the newest messages, and shows how many of them are unread. */
export function ScrollDownButton({ view, unread }: { view: ConversationView; unread: number }) {
  const { scroller } = view;
  const isAtBottom = useStore(scroller.state, (state) => state.isAtBottom);
  const newCount = useStore(scroller.state, (state) => state.newCount);
  const count = Math.max(unread, newCount);
  if (isAtBottom) return null;
  // The second press of a double click would stop the messages on their way.
  const scrollDown = shielded(() => {
    endJump(view);
    scroller.goTo(0, { smooth: true });
  });
  return (
    <button type="button" aria-label="Прокрутить вниз" className={styles.scrollDown} onClick={scrollDown}>
      <TCIcon name="chev-d" size={22} />
      {count > 0 && <Counter count={count} className={styles.count} />}
    </button>
  );
}
