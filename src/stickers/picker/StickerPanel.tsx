/*
 * Draws the sticker picker: tabs, an optional search field, a heading and one body. Two states
 * choose the body: `query` is null outside the search, and the pack comes from the chosen tab or
 * else from the prop. An open search shows its matches; otherwise the body is the recent stickers,
 * the grid of an installed pack, or an offer to download the pack. A picked sticker is stored as
 * recent before it goes to the caller.
 */
import { useDeferredValue, useMemo, useState } from 'react';
import { cn } from '../../ui/cn';
import { Announced } from '../../ui/controls/Announced';
import { Btn } from '../../ui/controls/Btn';
import { confirmAbout } from '../../ui/layers/confirm-action';
import { Layer } from '../../ui/layers/Layer';
import { useCustomStickersStore } from '../custom-packs';
import { type Sticker, type StickerPack, stickersOf } from '../sticker-urls';
import { StickerMedia } from '../StickerMedia';
import { PackOffer } from './PackOffer';
import { PackTabs, RECENT_TAB } from './PackTabs';
import { rememberSticker, useRecentStickers } from './recent-stickers';
import { findStickers } from './sticker-phrases';
import { StickerGrid } from './StickerGrid';
import styles from './StickerPanel.module.css';
import { StickerSearch } from './StickerSearch';
import { StickerSkeleton } from './StickerSkeleton';
import { usePackDownload } from './use-pack-download';
import { usePickerPacks } from './use-picker-packs';

const NOTHING_SENT = 'Последние стикеры появятся здесь после отправки';

interface StickerPanelProps {
  onPick: (sticker: Sticker) => void;
  /** The pack to show first. It may still be loading. */
  activePackId?: string;
}

/** The user's stickers: recent ones, the search by words, and the packs. */
export function StickerPanel({ onPick, activePackId }: StickerPanelProps) {
  const { packs, installed, isLoading, isOwn } = usePickerPacks();
  // Stays undefined until a tab is opened. Up to then `activePackId` decides, so its pack still
  // appears when it loads late.
  const [chosenTab, setChosenTab] = useState<string>();
  // Null means the search is closed, and an empty string means it is open with no text. Compare
  // with null, because both are falsy.
  const [query, setQuery] = useState<string | null>(null);
  const [preview, setPreview] = useState<Sticker | null>(null);
  const recent = useRecentStickers();
  const download = usePackDownload();
  // Without this pack, the recent stickers are shown.
  const pack = packs.find(({ folderName }) => folderName === (chosenTab ?? activePackId));
  const ofPack = useMemo(() => (pack ? stickersOf(pack) : []), [pack]);
  // The deferred text may lag behind the field, which keeps typing responsive. After the trim, a
  // query of spaces counts as empty.
  const searched = useDeferredValue(query ?? '').trim();
  const found = useMemo(() => findStickers(packs, searched), [packs, searched]);
  // This return has to stay below all hooks, since React needs the same hooks in the same order on
  // each render.
  if (isLoading) return <StickerSkeleton />;

  const handleTab = (tab: string) => {
    setQuery(null);
    setChosenTab(tab);
  };
  const handlePick = (sticker: Sticker) => {
    setPreview(null);
    rememberSticker(sticker);
    onPick(sticker);
  };
  const handleRemove = async ({ name, folderName }: StickerPack) => {
    if (!(await confirmAbout(name, 'Удалить набор стикеров?'))) return;
    useCustomStickersStore.getState().removePack(folderName);
    // Choosing the recent tab explicitly also overrides `activePackId`, which may still name the
    // removed pack.
    handleTab(RECENT_TAB);
  };

  // A new `key` mounts a new grid, so another pack or another searched text doesn't inherit the
  // state of the previous grid.
  const grid = (key: string, stickers: readonly Sticker[], emptyText: string, hasPreview = true) => (
    <>
      <Announced>{stickers.length === 0 && <p className={styles.empty}>{emptyText}</p>}</Announced>
      {stickers.length > 0 && (
        <StickerGrid
          key={key}
          stickers={stickers}
          onPick={handlePick}
          onPreview={hasPreview ? setPreview : undefined}
        />
      )}
    </>
  );
  const content = () => {
    // The key, the matches and the message all follow `searched`, not `query`, so they agree with
    // each other while the deferred text lags.
    if (query !== null) return grid(searched, found, searched ? 'Ничего не найдено' : 'Введите фразу для поиска');
    if (!pack) return grid(RECENT_TAB, recent, packs.length > 0 ? NOTHING_SENT : 'Стикеры не найдены', false);
    if (installed.has(pack.folderName)) return grid(pack.folderName, ofPack, 'Стикеры не найдены');
    return <PackOffer pack={pack} download={download} />;
  };

  // The pack stays selected while the search is open, so `query` is checked too; otherwise the
  // button would appear above the search results.
  const canRemove = query === null && pack !== undefined && isOwn(pack.folderName);
  return (
    <>
      <PackTabs
        packs={packs}
        installed={installed}
        activeId={query === null ? (pack?.folderName ?? RECENT_TAB) : null}
        onPick={handleTab}
        onSearch={() => setQuery(query === null ? '' : null)}
      />
      {query !== null && <StickerSearch query={query} onChange={setQuery} />}
      <div className={cn(styles.head, !canRemove && styles.titleOnly)}>
        <h3>{titleOf(query === null ? undefined : searched, pack?.name)}</h3>
        {canRemove && (
          <Btn
            size="sm"
            variant="ghost"
            className={styles.remove}
            title="Удалить пак"
            onClick={() => void handleRemove(pack)}
          >
            Удалить пак
          </Btn>
        )}
      </div>
      {content()}
      {preview && (
        <Layer>
          <div role="img" aria-label="Просмотр стикера" className={styles.preview}>
            <div>
              <StickerMedia url={preview.url} />
            </div>
          </div>
        </Layer>
      )}
    </>
  );
}

/**
 * Undefined means that no search is open, while an empty string is an open search without text.
 * The default name applies when no pack is shown.
 */
function titleOf(searched: string | undefined, packName = 'Недавно используемые'): string {
  if (searched === undefined) return packName;
  return searched ? 'Результаты поиска' : 'Поиск стикеров';
}
