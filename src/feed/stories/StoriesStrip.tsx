/*
 * Shows the row of story authors and decides which dialog lies over the page. The loaded stories
 * are grouped by author, and opening a group stores a snapshot of all groups in local state, which
 * the viewer then plays. Whether the composer is open is kept in the shared story draft instead,
 * together with the error text for both deleting and composing. While either dialog is open the
 * strip counts as busy: useStories is told so, and the author count is held back.
 */
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { runWhenIdle } from '../../platform/browser/idle';
import { cn } from '../../ui/cn';
import { lateDialog } from '../../ui/layers/late';
import { TCIcon } from '../../ui/look/TCIcon';
import { scrollSideways } from '../../ui/scroll-sideways';
import { storiesApi, type Story } from './stories-api';
import { answerCreateSignal, openStoryComposer, patchStoryDraft, useStoryDraft } from './story-draft';
import { firstUnseen, groupStories } from './story-state';
import { named } from '../../ui/controls/named';
import styles from './StoriesStrip.module.css';
import { StoryAuthorButton } from './StoryAuthorButton';
import { markStorySeen, reloadStories, useStories } from './use-stories';

const StoryViewer = lateDialog(() => import('./StoryViewer').then((module) => module.StoryViewer));
const StoryComposer = lateDialog(() => import('./StoryComposer').then((module) => module.StoryComposer));

interface StoriesStripProps {
  mode?: 'normal' | 'header';
  /** Opens the composer whenever this number changes to a new value above 0. */
  createSignal?: number;
  onAuthorCountChange?: (count: number) => void;
}

/** The stories that the viewer plays. They stay the same even when the list changes. */
interface Playing {
  groups: readonly (readonly Story[])[];
  startId: string;
}

/** The people who have stories. Users can watch the stories and add their own. */
export function StoriesStrip({ mode = 'normal', createSignal = 0, onAuthorCountChange }: StoriesStripProps) {
  const isComposing = useStoryDraft(({ isOpen }) => isOpen);
  const error = useStoryDraft((draft) => draft.error);
  const [playing, setPlaying] = useState<Playing | null>(null);
  const isBusy = isComposing || playing !== null;
  const { stories, isLoaded } = useStories(isBusy);
  const groups = useMemo(() => groupStories(stories), [stories]);

  useEffect(() => answerCreateSignal(createSignal), [createSignal]);
  // Reads the newest callback without being a dependency, so a parent that passes a new function
  // on every render does not cause another report.
  const tellCount = useEffectEvent((count: number) => onAuthorCountChange?.(count));
  // isBusy is a dependency so that a count held back under a dialog is sent when it closes. If
  // three authors become two while the viewer is open, the parent hears 2 after closing.
  useEffect(() => {
    // The header uses this number for its layout, and the layout must not change below the viewer.
    if (isLoaded && !isBusy) tellCount(groups.length);
  }, [groups.length, isLoaded, isBusy]);

  const hasStories = groups.length > 0;
  // The viewer's code is fetched before the first press, but not until there is something to
  // watch. With a boolean as the dependency, going from 2 to 3 authors does not start this again.
  useEffect(() => {
    if (hasStories) runWhenIdle(() => void StoryViewer.preload());
  }, [hasStories]);

  // The snapshot holds all groups, not just the pressed one, so playback can go on to other
  // authors. If firstUnseen finds no story, nothing opens.
  const play = (group: readonly Story[]) => {
    const start = firstUnseen(group);
    patchStoryDraft({ error: '' });
    if (start) setPlaying({ groups, startId: start.id });
  };
  // Here `playing` is the snapshot from the render in which the deletion began. Each opening makes
  // a new object, so comparing identity closes that viewing and no later one. If the request
  // fails, the viewer stays open.
  const deleteStory = async ({ id }: Story) => {
    // oxlint-disable-next-line no-alert -- the story below must stand still until there is an answer
    if (!window.confirm('Удалить историю?')) return;
    try {
      await storiesApi.deleteStory(id);
      // The user may be watching somebody else's stories by now.
      setPlaying((shown) => (shown === playing ? null : shown));
      void reloadStories();
    } catch {
      patchStoryDraft({ error: 'Не удалось удалить историю' });
    }
  };

  const isHeader = mode === 'header';
  // Outside the header the strip stays even without stories, because its add button is needed to
  // create the first one.
  const isShown = !isHeader || groups.length > 0;
  return (
    <>
      {isShown && (
        <section
          aria-label="Истории"
          className={cn(styles.strip, isHeader && groups.length === 1 && styles.single)}
          onWheel={scrollSideways}
        >
          {!isHeader && <AddButton label="Ваша история" onClick={openStoryComposer} />}
          {groups.map((group) => (
            <StoryAuthorButton key={group[0]?.id} stories={group} onOpen={() => play(group)} />
          ))}
          {isHeader && groups.length > 1 && <AddButton label="Создать историю" onClick={openStoryComposer} />}
        </section>
      )}
      {error && !isComposing && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
      {playing && (
        <StoryViewer
          {...playing}
          onSeen={markStorySeen}
          onDelete={(story) => void deleteStory(story)}
          onClose={() => setPlaying(null)}
        />
      )}
      {isComposing && <StoryComposer onClose={() => patchStoryDraft({ isOpen: false })} />}
    </>
  );
}

/**
 * The visible name depends on one exact label, so changing that text at the call also removes the
 * name from the strip.
 */
function AddButton({ label, onClick }: { label: string; onClick: () => void }) {
  return (
    <button type="button" {...named(label)} className={styles.author} onClick={onClick}>
      <span className={cn(styles.ring, styles.add)}>
        <TCIcon name="plus" size={20} />
      </span>
      {label === 'Ваша история' && <span className={styles.name}>{label}</span>}
    </button>
  );
}
