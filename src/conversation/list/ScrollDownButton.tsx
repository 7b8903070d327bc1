import { useStore } from 'zustand';
import { Counter } from '../../ui/controls/Counter';
import { TCIcon } from '../../ui/look/TCIcon';
import type { ListScroller } from '../view/list-scroller';
import styles from './ListOverlays.module.css';

/** Leads back to the newest messages, and shows how many of them are unread. */
export function ScrollDownButton({ scroller, unread }: { scroller: ListScroller; unread: number }) {
  const isAtBottom = useStore(scroller.state, (state) => state.isAtBottom);
  const newCount = useStore(scroller.state, (state) => state.newCount);
  const count = Math.max(unread, newCount);
  if (isAtBottom) return null;
  return (
    <button
      type="button"
      aria-label="Прокрутить вниз"
      className={styles.scrollDown}
      onClick={() => scroller.goTo(0, { smooth: true })}
    >
      <TCIcon name="chev-d" size={22} />
      {count > 0 && <Counter count={count} className={styles.count} />}
    </button>
  );
}
