import { type ReactNode, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { MessageContent } from '../message/bodies/MessageContent';
import { PostFrameContext } from '../message/media/post-frame';
import type { FeedPost } from './feed-api';
import styles from './FeedPostContent.module.css';

interface FeedPostContentProps {
  post: FeedPost;
  startsUnfolded: boolean;
  /** Shown at the end of the last line. */
  actions: ReactNode;
  /** Called when the user opens the whole text. */
  onExpand: () => void;
}

/** The text and the media of a post. A long text shows only its first lines. */
export function FeedPostContent({ post, startsUnfolded, actions, onExpand }: FeedPostContentProps) {
  const { message, chatId } = post;
  const block = useRef<HTMLDivElement>(null);
  const [isExpanded, setIsExpanded] = useState(startsUnfolded);
  const isCut = useIsCut(block, !isExpanded);

  const toggle = () => {
    if (!isExpanded) onExpand();
    setIsExpanded(!isExpanded);
  };
  return (
    <>
      <div ref={block} className={styles.body} data-expanded={isExpanded} data-kind={message.kind || 'text'}>
        <PostFrameContext value={true}>
          <MessageContent msg={message} chatId={chatId} mediaSizeBadges={false} bareMedia />
        </PostFrameContext>
      </div>
      <footer className={styles.footer}>
        {(isCut || isExpanded) && (
          <button type="button" aria-expanded={isExpanded} className={styles.expand} onClick={toggle}>
            {isExpanded ? 'Скрыть' : 'Показать всё...'}
          </button>
        )}
        {actions}
      </footer>
    </>
  );
}

/** Whether the folded text hides some lines. The result is right for every width and font. */
function useIsCut(block: RefObject<HTMLElement | null>, isFolded: boolean): boolean {
  const [isCut, setIsCut] = useState(false);
  const measure = useEffectEvent((element: HTMLElement) => {
    setIsCut(textsOf(element).some(({ scrollHeight, clientHeight }) => scrollHeight > clientHeight + 1));
  });

  useEffect(() => {
    const element = block.current;
    if (!element || !isFolded) return;
    let isWatched = true;
    // The observer also reports the first size, when the post comes near. Until then the browser has no layout for it.
    const observer = new ResizeObserver(() => measure(element));
    for (const watched of [element, ...textsOf(element)]) observer.observe(watched);
    void document.fonts?.ready.then(() => {
      if (isWatched) measure(element);
    });
    return () => {
      isWatched = false;
      observer.disconnect();
    };
  }, [block, isFolded]);
  return isCut;
}

const textsOf = (element: HTMLElement) => [...element.querySelectorAll<HTMLElement>('[data-selectable-text]')];
