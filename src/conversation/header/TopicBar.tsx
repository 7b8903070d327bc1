/*
 * Draws one toggle button for each topic that is not hidden, preceded by one for all messages
 * unless allHidden is set. The active topic comes in as a prop and a press only reports an id,
 * with null for all messages, so the owner has to pass the new choice back.
 */
import type { TopicList } from '../../core/records/chat-topics';
import { cn } from '../../ui/cn';
import styles from './HeaderBars.module.css';

interface TopicBarProps extends TopicList {
  activeTopicId: string | null;
  onSelect: (topicId: string | null) => void;
}

/** The topics of a group. Choosing a topic shows its messages alone. */
export function TopicBar({ topics, allHidden, activeTopicId, onSelect }: TopicBarProps) {
  const shown = topics.filter(({ hidden }) => !hidden);
  // Without a visible topic the button for all messages goes too, as there would be nothing to
  // switch to.
  if (shown.length === 0) return null;
  return (
    <div className={styles.topics} role="group" aria-label="Темы">
      {!allHidden && (
        <button
          type="button"
          aria-pressed={activeTopicId === null}
          className={cn(styles.topic, activeTopicId === null && styles.active)}
          onClick={() => onSelect(null)}
        >
          Все
        </button>
      )}
      {shown.map(({ id, title, color }) => (
        <button
          key={id}
          type="button"
          title={title}
          aria-pressed={id === activeTopicId}
          className={cn(styles.topic, id === activeTopicId && styles.active)}
          onClick={() => onSelect(id)}
        >
          <i style={{ background: color }} />
          <span>{title}</span>
        </button>
      ))}
    </div>
  );
}
