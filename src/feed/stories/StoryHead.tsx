import { type CSSProperties, type Ref } from 'react';
import { IconBtn } from '../../ui/controls/IconBtn';
import type { Story } from './stories-api';
import { formatStoryAge } from './story-state';
import { StoryAvatar } from './StoryAuthorButton';
import styles from './StoryViewer.module.css';

interface StoryBarsProps {
  /** The bar of the current story. The viewer updates its progress on every frame. */
  ref: Ref<HTMLElement>;
  count: number;
  current: number;
  /** A video reports its progress only now and then. */
  isFilm: boolean;
}

/** The number of the author's stories, and the progress through them. */
export const StoryBars = ({ ref, count, current, isFilm }: StoryBarsProps) => (
  <div role="img" aria-label={`${current + 1} из ${count}`} className={styles.bars}>
    {Array.from({ length: count }, (_, index) => (
      <i
        key={index}
        ref={index === current ? ref : undefined}
        data-film={isFilm && index === current}
        style={index === current ? undefined : ({ '--progress': index < current ? 1 : 0 } as CSSProperties)}
      />
    ))}
  </div>
);

interface StoryHeadProps {
  /** The id of the author and the age. */
  id: string;
  story: Story;
  onDelete: () => void;
  onClose: () => void;
}

/** The author and the age of a story, and the actions for it. */
export function StoryHead({ id, story: { author, mine, createdAt }, onDelete, onClose }: StoryHeadProps) {
  return (
    <header className={styles.head}>
      <StoryAvatar author={author} size={36} />
      <div id={id} className={styles.who}>
        <b>{mine ? 'Ваша история' : author.name || 'Пользователь'}</b>
        <span>{formatStoryAge(createdAt)}</span>
      </div>
      {mine && <IconBtn icon="trash" title="Удалить историю" onClick={onDelete} />}
      <IconBtn icon="close" title="Закрыть" onClick={onClose} />
    </header>
  );
}
