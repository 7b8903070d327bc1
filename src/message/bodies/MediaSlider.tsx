/*
 * Shows an album one picture at a time, with arrows, dots and swipes to move through it. All three
 * end in `goTo`, which limits the target and records the slide that leaves, so both can be
 * animated until a timer removes the old one. Only the shown, the leaving and the next slide are
 * mounted. Sizes reported by the tiles are collected by address and shape the frame. The outer
 * component's key is built from the addresses, so a changed list of files starts again at the
 * first picture with no measured sizes.
 */
import { type MouseEvent, type PointerEvent, use, useEffect, useRef, useState } from 'react';
import type { Attachment, Message } from '../../core/records/message';
import { entryOf } from '../../core/text/values';
import { spendPress } from '../../core/user-acts';
import { cn } from '../../ui/cn';
import { TCIcon } from '../../ui/look/TCIcon';
import {
  attachmentDimensions,
  mediaFrameStyle,
  type MediaSize,
  mediaTargetWidthStyle,
  snapMediaRatio,
} from '../media/media-geometry';
import { mediaUrlIdentity } from '../media/media-urls';
import { POST_RATIO, PostFrameContext, postFrameStyle, UPRIGHT_POST_RATIO } from '../media/post-frame';
import styles from './MediaSlider.module.css';
import { MediaTile } from './MediaTile';
import { openInViewer } from './open-viewer';

/**
 * A shorter way between press and release is no swipe, and its click can still open the picture.
 */
const SWIPE_PX = 36;
/**
 * How long the leaving slide stays mounted. If the styles animate for longer, the slide vanishes
 * before its movement ends.
 */
const SLIDE_MS = 260;
const MAX_DOTS = 9;
const UNKNOWN_SIZE: MediaSize = { width: 0, height: 0 };

interface MediaSliderProps {
  msg: Message;
  files: Attachment[];
  showSize: boolean;
}

/** An album that shows one picture at a time. Other files get a new slider. */
export const MediaSlider = (props: MediaSliderProps) => (
  <Slider key={props.files.map(({ url = '' }) => mediaUrlIdentity(url)).join('|')} {...props} />
);

function Slider({ msg, files, showSize }: MediaSliderProps) {
  const { index, leaving, direction, goTo } = useSlides(files.length);
  const swipe = useSwipe((step) => goTo(index + step));
  // Keyed by address. Tiles report at different times, so each update copies the latest record and
  // adds to it.
  const [measured, setMeasured] = useState<Readonly<Record<string, MediaSize>>>({});
  // A measured size wins over the one in the attachment. A file with neither counts as 0 by 0, so
  // the list keeps one size per file and `index` fits both lists.
  const sizes = files.map((file) => entryOf(measured, file.url) ?? attachmentDimensions(file) ?? UNKNOWN_SIZE);
  const { width, height } = sizes[index] ?? UNKNOWN_SIZE;
  // The frame takes the height of each picture, but its width never changes. Otherwise the text below would wrap
  // differently.
  const widestRatio = Math.max(...sizes.map((size) => snapMediaRatio(size.width, size.height)));
  const ownFrame = { ...mediaTargetWidthStyle(widestRatio, 1), ...mediaFrameStyle(width, height) };
  // Every picture must be strictly higher than wide. One square picture, or one of unknown size,
  // is enough for the ordinary post ratio.
  const areUpright = sizes.every((size) => size.height > size.width);
  const postFrame = postFrameStyle(areUpright ? UPRIGHT_POST_RATIO : POST_RATIO);
  // The next picture loads in advance.
  const slides = new Set([index, leaving ?? index, Math.min(index + 1, files.length - 1)]);

  const stepTo = (target: number) => (event: MouseEvent) => {
    // Keeps a press on an arrow or dot from reaching the message around the slider.
    event.stopPropagation();
    goTo(target);
  };

  return (
    <div
      role="group"
      aria-roledescription="карусель"
      aria-label={`Медиагруппа: ${index + 1} из ${files.length}`}
      data-side-swipe
      className={styles.slider}
      style={use(PostFrameContext) ? postFrame : ownFrame}
      {...swipe}
    >
      {files.map(
        (shown, slide) =>
          slides.has(slide) && (
            <div
              key={slide}
              inert={slide !== index}
              className={cn(
                styles.slide,
                slide !== index && slide !== leaving && styles.waiting,
                slide === index && leaving !== null && styles[`${direction}In`],
                slide === leaving && styles[`${direction}Out`],
              )}
            >
              <MediaTile
                file={shown}
                showSize={showSize}
                onDimensions={(found) => setMeasured((sizes) => ({ ...sizes, [shown.url ?? '']: found }))}
                onOpen={() => openInViewer(msg, files, slide)}
              />
            </div>
          ),
      )}
      {index > 0 && (
        <button type="button" aria-label="Предыдущее медиа" className={styles.previous} onClick={stepTo(index - 1)}>
          <TCIcon name="chev-l" size={22} />
        </button>
      )}
      {index < files.length - 1 && (
        <button type="button" aria-label="Следующее медиа" className={styles.next} onClick={stepTo(index + 1)}>
          <TCIcon name="chev-r" size={22} />
        </button>
      )}
      {files.length > 1 && (
        <>
          <span className={styles.count}>{`${index + 1} / ${files.length}`}</span>
          <div role="group" aria-label="Выбор медиа" className={styles.dots}>
            {dotsAround(index, files.length).map((dot) => (
              <button
                key={dot}
                type="button"
                aria-label={`Медиа ${dot + 1} из ${files.length}`}
                aria-current={dot === index}
                onClick={stepTo(dot)}
              />
            ))}
          </div>
        </>
      )}
    </div>
  );
}

/** The positions that have a dot: all in a short album, otherwise those near the shown picture. */
function dotsAround(index: number, count: number): number[] {
  // Keeps the shown picture in the middle of nine dots where possible. At index 6 of 20 the first
  // dot is 2 and the last 10; at index 18 it is min(14, 11) = 11, so the dots end at 19. In an
  // album of five, 5 - 9 is negative and the first dot becomes 0.
  const first = Math.max(0, Math.min(index - 4, count - MAX_DOTS));
  return Array.from({ length: Math.min(MAX_DOTS, count) }, (_, offset) => first + offset);
}

/** The shown slide, and the previous one while it is still moving out. */
function useSlides(count: number) {
  const [slides, setSlides] = useState<{ index: number; leaving: number | null; direction: 'next' | 'prev' }>({
    index: 0,
    leaving: null,
    direction: 'next',
  });
  const { index, leaving } = slides;

  useEffect(() => {
    if (leaving === null) return undefined;
    const timer = setTimeout(() => setSlides((now) => ({ ...now, leaving: null })), SLIDE_MS);
    // A step during the movement cancels the old timer, so the slide that leaves next gets its
    // full time.
    return () => clearTimeout(timer);
  }, [leaving, index]);

  const goTo = (wanted: number) => {
    // Swipes ask for a neighbour without checking the ends. At index 4 of 5 a wish for 5 becomes
    // 4, which equals `index`, and nothing moves.
    const target = Math.max(0, Math.min(count - 1, wanted));
    if (target !== index) setSlides({ index: target, leaving: index, direction: target > index ? 'next' : 'prev' });
  };
  return { ...slides, goTo };
}

/** Reports swipes to the next (1) or previous (-1) picture. The click at the end of a swipe opens nothing. */
function useSwipe(onSwipe: (step: 1 | -1) => void) {
  // A ref, because the start of a press must outlive a redraw but should not cause one.
  const startX = useRef<number | null>(null);
  return {
    onPointerDown: ({ clientX, pointerType, button }: PointerEvent) => {
      // A mouse button other than the main one leaves no start, so its release counts as a way of
      // 0.
      startX.current = pointerType === 'mouse' && button !== 0 ? null : clientX;
    },
    onPointerUp: ({ clientX }: PointerEvent) => {
      const way = startX.current === null ? 0 : clientX - startX.current;
      startX.current = null;
      if (Math.abs(way) < SWIPE_PX) return;
      // Must come for real swipes only, after the length check; a short press has to keep its
      // click.
      spendPress();
      // From 200 to 150 the way is -50: the finger went left, so the next picture comes.
      onSwipe(way < 0 ? 1 : -1);
    },
    // The browser cancels the pointer when it takes the gesture over, for example to scroll.
    // Forgetting the start keeps that from counting as a swipe.
    onPointerCancel: () => {
      startX.current = null;
    },
  };
}
