/*
 * Draws one author's stories as a picture in a segmented ring, with a name below and one button to
 * open them. The first story supplies the author and the name, while the whole array sets the
 * segments and their seen state, so both must belong to the same author. The ring and the visible
 * name are hidden from screen readers, because the button's label already gives the name and the
 * count.
 */
import { cn } from '../../ui/cn';
import { PlainAvatar } from '../../ui/look/PlainAvatar';
import type { Story, StoryAuthor } from './stories-api';
import { ringSegments } from './story-state';
import styles from './StoriesStrip.module.css';

interface StoryAuthorButtonProps {
  /** The stories of one author, in the order in which they are shown. */
  stories: readonly Story[];
  onOpen: () => void;
}

/** An author's picture in a ring with one segment for each story. */
export function StoryAuthorButton({ stories, onOpen }: StoryAuthorButtonProps) {
  const [first] = stories;
  if (!first) return null;
  const { author, mine } = first;
  const name = mine ? 'Вы' : author.name || 'Пользователь';
  // One unseen story is enough to mark the whole author as unseen.
  const isUnseen = stories.some(({ seen }) => !seen);
  return (
    <div className={cn(styles.author, isUnseen && styles.unseen)}>
      <span className={styles.ring} aria-hidden="true">
        <svg viewBox="0 0 64 64">
          {ringSegments(stories.length).map(({ dash, offset }, index) => (
            <circle
              key={index}
              cx={32}
              cy={32}
              r={29}
              pathLength={100}
              strokeDasharray={dash}
              strokeDashoffset={offset}
              className={stories[index]?.seen ? styles.seenPart : styles.newPart}
            />
          ))}
        </svg>
        <StoryAvatar author={author} size={52} />
      </span>
      <span className={styles.name} aria-hidden="true">
        {name}
      </span>
      <button
        type="button"
        aria-label={`Истории: ${name}, ${stories.length}`}
        className={styles.open}
        onClick={onOpen}
      />
    </div>
  );
}

/**
 * Array.from splits by code points, so a name that begins with an emoji is not cut in half. An
 * empty name gives "?".
 */
export const StoryAvatar = ({ author: { name, avatar }, size }: { author: StoryAuthor; size: number }) => (
  <PlainAvatar initials={Array.from(name)[0]?.toUpperCase() ?? '?'} avatar={avatar} size={size} />
);
