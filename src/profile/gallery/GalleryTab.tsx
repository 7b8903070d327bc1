/*
 * Loads one kind of media page by page and draws each page as a separate block. Waiting, a failed
 * first load and an empty result are settled first, in this order, and only then the list appears.
 * A sentinel below the pages asks for more, with a button for doing it by hand. Presses on
 * pictures, videos and links meet in `openItem`, whereas files and audio rows do not use it.
 */
import { memo, useState } from 'react';
import { isNumericId } from '../../core/text/ids';
import { useLightboxStore } from '../../message/viewer/lightbox-store';
import { Btn } from '../../ui/controls/Btn';
import { Notice } from '../../ui/controls/Notice';
import { useLoadMoreSentinel } from '../../ui/hooks/use-load-more-sentinel';
import { useStableCallbacks } from '../../ui/hooks/use-stable-callbacks';
import { Skeleton } from '../../ui/look/Skeleton';
import styles from './ChatMediaGallery.module.css';
import { GalleryFile, GalleryLink } from './GalleryRows';
import { GalleryPage } from './GalleryPage';
import { GalleryThumb } from './GalleryThumb';
import { LinkSheet } from './LinkSheet';
import { MediaGalleryAudioRow } from './MediaGalleryAudioRow';
import type { ChatMediaItem } from './media-gallery-api';
import { MEDIA_KIND_NOUNS, type MediaGalleryKind } from './media-gallery-tabs';
import { useChatMedia } from './use-chat-media';

interface GalleryTabProps {
  chatId: string;
  kind: MediaGalleryKind;
}

/** All media of one kind, newest first. */
export function GalleryTab({ chatId, kind }: GalleryTabProps) {
  const [link, setLink] = useState<ChatMediaItem | null>(null);
  const media = useChatMedia(chatId, kind);
  const { data: pages = [], hasNextPage, isFetchingNextPage, isFetchNextPageError, fetchNextPage } = media;
  // Loading by itself pauses during any fetch and stops after a failed page. Otherwise a sentinel
  // in view could repeat the failing request again and again. The button then offers the retry.
  const sentinel = useLoadMoreSentinel(
    hasNextPage && !media.isFetching && !isFetchNextPageError,
    () => void fetchNextPage(),
    pages.length,
  );
  // `Entries` is memoized and takes this function as a prop. A new function at each render would
  // draw all loaded pages again.
  const { openItem } = useStableCallbacks({
    openItem: (item: ChatMediaItem) => (kind === 'links' ? setLink(item) : viewMedia(chatId, pages.flat(), item)),
  });

  if (media.isLoading) return <WaitingGrid />;
  // True only if nothing was ever loaded. When a later request fails, the pages stay on the
  // screen.
  if (media.isLoadingError) {
    return <Notice state="failed" title="Не удалось загрузить медиафайлы" onRetry={() => void media.refetch()} />;
  }
  // Empty pages do not prove that there is nothing: while another page exists, the list is drawn
  // so that it can be loaded. A chat without a numeric id counts as empty.
  if (!isNumericId(chatId) || (pages.flat().length === 0 && !hasNextPage)) {
    return <Notice state="empty" title={`Нет ${MEDIA_KIND_NOUNS[kind]}`} />;
  }
  return (
    <>
      {pages.map((items, index) => (
        <Entries key={index} chatId={chatId} kind={kind} items={items} onOpen={openItem} />
      ))}
      <div ref={sentinel} />
      {isFetchingNextPage && <Notice state="loading" title="Загрузка…" />}
      {hasNextPage && !isFetchingNextPage && (
        <Btn variant="soft" size="sm" className={styles.more} onClick={() => void fetchNextPage()}>
          {isFetchNextPageError ? 'Повторить загрузку' : 'Загрузить ещё'}
        </Btn>
      )}
      {link && <LinkSheet chatId={chatId} link={link} onClose={() => setLink(null)} />}
    </>
  );
}

interface EntriesProps extends GalleryTabProps {
  items: readonly ChatMediaItem[];
  onOpen: (item: ChatMediaItem) => void;
}

/**
 * With unchanged props, a page is not drawn again when another one is added below it.
 */
const Entries = memo(function Entries({ chatId, kind, items, onOpen }: EntriesProps) {
  const isGrid = kind === 'photo' || kind === 'video';
  const entryOf = (item: ChatMediaItem) => {
    const key = `${item.kind}:${item.id}`;
    if (isGrid) return <GalleryThumb key={key} item={item} onOpen={onOpen} />;
    if (kind === 'links') return <GalleryLink key={key} item={item} onOpen={onOpen} />;
    if (kind === 'file') return <GalleryFile key={key} item={item} />;
    return <MediaGalleryAudioRow key={key} chatId={chatId} item={item} />;
  };
  // The entries are passed as a function, so a page far from the window does not even create them.
  return <GalleryPage className={isGrid ? styles.grid : undefined}>{() => items.map(entryOf)}</GalleryPage>;
});

/** Opens the viewer with all loaded media, starting at the pressed one. */
function viewMedia(chatId: string, items: readonly ChatMediaItem[], opened: ChatMediaItem): void {
  // Items without an address cannot be viewed. The start index is counted in this filtered list:
  // of three items where the second has no address, the third opens at index 1, not 2.
  const shown = items.filter(({ url }) => url);
  // Only the photo and video tabs lead here, so whatever is not a photo is treated as a video. A
  // size that is missing, zero or not a number becomes undefined.
  const viewed = shown.map(({ url, kind, mime, name, size, messageId, sender, createdAt }) => ({
    url,
    downloadUrl: url,
    kind: kind === 'photo' ? ('photo' as const) : ('video' as const),
    mime,
    name,
    size: Number(size) || undefined,
    messageId,
    chatId,
    senderName: sender,
    createdAt,
  }));
  // An item that is not in the list gives -1, and the viewer then starts at the first one.
  useLightboxStore.getState().openMedia(viewed, Math.max(0, shown.indexOf(opened)));
}

/**
 * The same grid of eight cells stands in for every kind, including those that are later drawn as
 * rows.
 */
const WaitingGrid = () => (
  <div role="status" aria-label="Загрузка медиа" className={styles.grid}>
    {Array.from({ length: 8 }, (_, index) => (
      <Skeleton key={index} className={styles.cell} />
    ))}
  </div>
);
