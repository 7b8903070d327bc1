/*
 * Shows a card for a linked page, first from the remembered preview and then from the fetched one.
 * The preview has three states that steer the drawing: undefined shows placeholders, null means
 * the page told nothing, and an object fills the card. A link that is only a guess stays hidden
 * until there is an object, while others fall back to their host and address. The request also
 * gets a function that measures how far the card is from the reader.
 */
import { memo, type RefObject, useEffect, useRef, useState } from 'react';
import { showAddress } from '../../core/text/web-address';
import { cn } from '../../ui/cn';
import { type LinkPreviewData, readLinkPreview, recallLinkPreview, rememberLinkPreview } from './link-preview-cache';
import styles from './LinkPreview.module.css';
import { fetchLinkPreview } from '../message-api';
import { namesOtherSite } from '../text/link-names';
import { openChatLink } from '../text/open-link';
import type { PageLink } from '../text/page-link';
import { useCachedMediaUrl } from '../media/media-urls';
import { useMediaRecovery } from '../media/use-media-recovery';

/** A card for the page behind a link. Use the address as the `key` of this component. */
export const LinkPreview = memo(function LinkPreview({ url, isGuess }: PageLink) {
  const card = useRef<HTMLAnchorElement & HTMLSpanElement>(null);
  const preview = useLinkPreview(url, card);
  // The hidden element still carries the ref, so the distance can be measured before there is a
  // card.
  if (isGuess && !preview) return <span ref={card} hidden />;
  // `new URL` throws on an address it cannot parse, so such an address is shown whole.
  const host = URL.canParse(url) ? new URL(url).host : url;
  const { siteName = '', title, description, image } = preview ?? { title: host, description: showAddress(url) };
  return (
    <a
      ref={card}
      href={url}
      target="_blank"
      rel="noreferrer noopener"
      data-message-action
      className={cn(styles.card, preview === undefined && styles.loading)}
      onClick={(event) => void openChatLink(url, event)}
    >
      <span className={styles.texts}>
        <span className={styles.site}>{siteName && !namesOtherSite(siteName, url) ? siteName : host}</span>
        {preview === undefined ? (
          <>
            <span className={styles.titlePlace} />
            <span className={styles.linePlace} />
          </>
        ) : (
          <>
            {title && <b className={cn(styles.title, !description && styles.alone)}>{title}</b>}
            {description && <span className={styles.description}>{description}</span>}
          </>
        )}
      </span>
      <PreviewPicture address={image} letter={preview === undefined ? '' : host.charAt(0) || 'С'} />
    </a>
  );
});

/** The page's description of itself. Null when it has none, undefined while the answer is on its way. */
function useLinkPreview(url: string, card: RefObject<Element | null>): LinkPreviewData | null | undefined {
  // The remembered preview is read on the first render only. A changed address would keep the old
  // one until its answer arrives, which is why the address must be the `key`.
  const [preview, setPreview] = useState(() => recallLinkPreview(url));

  useEffect(() => {
    const request = new AbortController();
    const take = (answer: unknown) => {
      // An answer that arrives after unmounting or a change of address is dropped, and neither
      // remembered nor shown.
      if (request.signal.aborted) return;
      // Null is kept apart from undefined: it ends the loading state, also when a request fails
      // and nothing was remembered.
      const told = answer === null ? null : readLinkPreview(answer);
      rememberLinkPreview(url, told);
      setPreview(told);
    };
    // When the request fails, the stored preview stays.
    fetchLinkPreview(url, () => distanceToReader(card.current), request.signal).then(take, () =>
      take(recallLinkPreview(url) ?? null),
    );
    return () => request.abort();
  }, [url, card]);

  return preview;
}

/** From the middle of the window to the message with the card, which may still be hidden. */
function distanceToReader(card: Element | null): number {
  // The parent is measured because a hidden element has no box. In a window 800 high, a parent at
  // 1000 with height 200 has its middle at 1100, which gives 1100 - 400 = 700.
  const { top = 0, height = 0 } = card?.parentElement?.getBoundingClientRect() ?? {};
  return Math.abs(top + height / 2 - innerHeight / 2);
}

/** The page's picture, or a letter when it has none. */
function PreviewPicture({ address, letter }: { address?: string; letter: string }) {
  const cachedUrl = useCachedMediaUrl(address);
  const { recoveryUrl, recover } = useMediaRecovery(address);
  // Holds the address that failed and not a mere flag, so a different address that comes later is
  // still tried.
  const [failedUrl, setFailedUrl] = useState('');
  const url = recoveryUrl || cachedUrl;
  if (!url || url === failedUrl) return <span className={styles.tile}>{letter}</span>;
  return (
    <img
      src={url}
      alt=""
      loading="lazy"
      referrerPolicy="no-referrer"
      className={styles.picture}
      onError={() => recover(url) || setFailedUrl(url)}
    />
  );
}
