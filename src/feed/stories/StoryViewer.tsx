/*
 * Plays the given groups as one flat list, with useStoryPlayer choosing the index and this
 * component drawing the story at that place. Progress comes from one of two sources, the story
 * clock or the video itself, and both write to the same bar and call the same `next` at the end.
 * The media report their loading state back here, and the clock waits for it. A pause, an expanded
 * caption, a hidden page and the app lock are merged into one held state that stops the clock and
 * the video alike.
 */
import { type TouchEvent, useEffect, useEffectEvent, useId, useMemo, useRef, useState } from 'react';
import { useLockStore } from '../../auth/lock/lock-store';
import { useCallStore } from '../../calls/call-store';
import { onAppEvent } from '../../core/events';
import { entryOf } from '../../core/text/values';
import { useCachedMediaUrl } from '../../message/media/media-urls';
import { cn } from '../../ui/cn';
import { usePageInSight } from '../../ui/hooks/use-page-in-sight';
import { useCover } from '../../ui/layers/covers';
import { Layer } from '../../ui/layers/Layer';
import { useDismissKeys } from '../../ui/layers/use-dismiss-keys';
import { useFocusInside } from '../../ui/layers/use-focus-inside';
import { TCIcon } from '../../ui/look/TCIcon';
import type { Story } from './stories-api';
import { StoryBars, StoryHead } from './StoryHead';
import { StoryCaption } from './StoryCaption';
import { StoryMedia, type StoryMediaState } from './StoryMedia';
import styles from './StoryViewer.module.css';
import { StoryZone } from './StoryZone';
import { useStoryClock } from './use-story-clock';
import { useStoryPlayer } from './use-story-player';

/**
 * The distance in CSS pixels that a finger must move down, and exceed, to close the viewer.
 */
const CLOSING_SWIPE = 90;

interface StoryViewerProps {
  /** The stories of each author, in the order in which they are shown. */
  groups: readonly (readonly Story[])[];
  startId: string;
  onSeen: (story: Story) => void;
  onDelete: (story: Story) => void;
  onClose: () => void;
}

/** Plays stories one after another over the whole page. */
export function StoryViewer({ groups, startId, onSeen, onDelete, onClose }: StoryViewerProps) {
  const viewer = useRef<HTMLDivElement>(null);
  const bar = useRef<HTMLElement>(null);
  const authorId = useId();
  const captionId = useId();
  // StoriesStrip passes the same snapshot for as long as the viewer is open, so the flat list and
  // its indexes do not shift during playback.
  const stories = useMemo(() => groups.flat(), [groups]);
  // Kept by story id and not just for the current story, because the neighbours load ahead and may
  // report "ready" before their turn.
  const [mediaStates, setMediaStates] = useState<Readonly<Record<string, StoryMediaState>>>({});
  const player = useStoryPlayer(stories, startId, onClose);
  const { index, isPaused, isExpanded, isStart, next, previous } = player;
  const isInSight = usePageInSight();
  const isLocked = useLockStore(({ locked }) => locked);
  const isHeld = isPaused || isExpanded || !isInSight || isLocked;
  // The cast relies on the list not being empty and on the player keeping its index inside it.
  const story = stories[index] as Story;
  // The group is found by object identity, so `groups` and `stories` must hold the same objects.
  // The bars count this author's stories alone, not the whole list.
  const group = groups.find((one) => one.includes(story)) ?? [story];

  // Writes the CSS variable straight to the element, so that frequent progress does not render the
  // whole viewer each time. StoryBars moves the ref to the bar of the current story.
  const showProgress = (share: number) => bar.current?.style.setProperty('--progress', String(share));
  // A text has nothing to load and is ready at once. Media that have not reported yet count as
  // loading, which keeps the clock still.
  const media = story.kind === 'text' ? 'ready' : (entryOf(mediaStates, story.id) ?? 'loading');
  // A video decides its own length. A video that could not be loaded would never end, so it gets a time limit.
  const isTimed = story.kind !== 'video' || media === 'lost';
  useStoryClock({
    storyId: story.id,
    isRunning: isTimed && media !== 'loading' && !isHeld,
    onProgress: showProgress,
    onEnd: next,
  });

  // A call covers the stories, and so does an alert.
  const pause = useEffectEvent(() => player.hold(true));
  // Reacts to the step from no call to a call, and not to later changes within it, so a user who
  // resumes the story during a call is not paused again. The end of the call does not lift the
  // pause here.
  useEffect(() => useCallStore.subscribe(({ session }, before) => void (session && !before.session && pause())), []);
  useEffect(() => onAppEvent('chat-alert-shown', () => pause()), []);

  // A story counts as seen as soon as it becomes current, not when it ends. The effect depends on
  // the id alone, so a new onSeen function does not report the same story twice.
  const tellSeen = useEffectEvent(() => onSeen(story));
  useEffect(() => tellSeen(), [story.id]);

  const isOnTop = useDismissKeys(onClose);
  useCover(null, onClose, { isWhole: true });
  useArrowKeys({ isOnTop, next, previous });
  useFocusInside(viewer);
  const swipe = useClosingSwipe(onClose);

  return (
    <Layer isDark>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- keys and buttons do the same */}
      <div
        ref={viewer}
        role="dialog"
        aria-modal="true"
        aria-label="История"
        // The first story is there from the start, so the live region below does not tell of it. It tells of the others.
        aria-describedby={isStart ? `${authorId} ${captionId}` : undefined}
        tabIndex={-1}
        className={styles.viewer}
        onContextMenu={(event) => event.preventDefault()}
        {...swipe}
      >
        {story.kind === 'photo' && <Surroundings key={story.id} url={story.mediaUrl} />}
        <StoryZone side="previous" isFirst={index === 0} onMove={previous} onHold={player.hold} />
        <StoryZone side="next" onMove={next} onHold={player.hold} />
        <div aria-live="polite" className={styles.stage}>
          {[index - 1, index, index + 1].map((place) => {
            // At either end of the list a neighbour is undefined and is skipped, as is a story
            // without media. The key is the story's id, so media stay mounted when their place
            // changes: moving from index 4 to 5 keeps the already loaded story 5 and adds 6.
            const one = stories[place];
            return (
              one?.mediaUrl && (
                <StoryMedia
                  key={one.id}
                  story={one}
                  isShown={place === index}
                  isPlaying={place === index && !isHeld}
                  onState={(state) => setMediaStates((known) => ({ ...known, [one.id]: state }))}
                  onProgress={showProgress}
                  onEnd={next}
                />
              )
            );
          })}
          <StoryBars ref={bar} count={group.length} current={group.indexOf(story)} isFilm={!isTimed} />
          <StoryHead id={authorId} story={story} onDelete={() => onDelete(story)} onClose={onClose} />
          <StoryCaption id={captionId} story={story} isExpanded={isExpanded} onToggle={player.toggleCaption} />
          <p className={styles.hint}>Удерживайте экран, чтобы поставить на паузу</p>
          <button
            type="button"
            aria-label="Пауза"
            aria-pressed={isPaused}
            className={cn(styles.pause, isPaused && styles.paused)}
            onClick={() => player.hold(!isPaused)}
          >
            <TCIcon name="pause" size={24} />
          </button>
        </div>
      </div>
    </Layer>
  );
}

/** A copy of the picture that fills a wide window beside the stage. */
function Surroundings({ url }: { url: string | null }) {
  const source = useCachedMediaUrl(url ?? undefined);
  return <img src={source} alt="" aria-hidden="true" decoding="async" className={styles.surroundings} />;
}

function useArrowKeys(keys: { isOnTop: () => boolean; next: () => void; previous: () => void }): void {
  // The `keys` object is new on every render. The effect event reads the latest one, so the window
  // listener is added once and still calls the current functions.
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    // Skips a key that another handler has already used, and keys meant for a layer above the
    // viewer.
    if (event.defaultPrevented || !keys.isOnTop()) return;
    if (event.key === 'ArrowRight') keys.next();
    if (event.key === 'ArrowLeft') keys.previous();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => handleKey(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
}

/** Swiping down closes the viewer, unless the swipe scrolls a long caption. */
function useClosingSwipe(onClose: () => void) {
  const startY = useRef<number | null>(null);
  return {
    onTouchStart: ({ target, touches }: TouchEvent) => {
      // StoryCaption sets this attribute only while the caption is expanded, so a swipe that
      // begins on a collapsed caption can still close the viewer.
      const isReading = target instanceof Element && target.closest('[data-expanded-caption]') !== null;
      startY.current = isReading ? null : (touches[0]?.clientY ?? null);
    },
    onTouchEnd: ({ changedTouches }: TouchEvent) => {
      const end = changedTouches[0]?.clientY ?? 0;
      // From 200 to 300 is 100 and closes, while from 200 to 290 is exactly 90 and does not. An
      // upward swipe gives a negative number.
      if (startY.current !== null && end - startY.current > CLOSING_SWIPE) onClose();
      startY.current = null;
    },
  };
}
