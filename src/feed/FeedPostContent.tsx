import { type ReactNode, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { MessageContent } from '../message/bodies/MessageContent';
import { PostFrameContext } from '../message/media/post-frame';
import type { FeedPost } from './feed-api';
import styles from './FeedPostContent.module.css';

interface FeedPostContentProps {
  post: FeedPost;
  startsUnfolded: boolean;
  /** Stands at the end of the last line. */
  actions: ReactNode;
  /** The user wants to read all of it. */
  onExpand: () => void;
}

/** What a post says and shows. Of a long text the first lines. */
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

/** Whether more is written than the folded texts show, in every width and font. */
function useIsCut(block: RefObject<HTMLElement | null>, isFolded: boolean): boolean {
  const [isCut, setIsCut] = useState(false);
  const measure = useEffectEvent((element: HTMLElement) => {
    setIsCut(textsOf(element).some(({ scrollHeight, clientHeight }) => scrollHeight > clientHeight + 1));
  });

  useEffect(() => {
    const element = block.current;
    if (!element || !isFolded) return;
    let isWatched = true;
    // It tells of the first size too, as soon as the post comes near: until then the browser lays nothing out.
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
