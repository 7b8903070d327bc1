import { type MouseEvent, useRef, useState } from 'react';
import type { Message } from '../core/records/message';
import { asRecord, firstOf, toText } from '../core/text/values';
import { cn } from '../ui/cn';
import { EmojiPicture } from '../ui/look/EmojiPicture';
import { useCachedStickerUrl } from './cache/use-cached-sticker-url';
import { customStickerPacks } from './custom-packs';
import { requestOpenStickerPack } from './pack-request';
import { cachedStickerPacks, isKnownSticker, loadAllStickerPacks, stickerKeysOf } from './sticker-catalog';
import { remoteStickerUrl, sortStickerPacks, type StickerPack, stickerUrlKey } from './sticker-urls';
import { StickerPicture } from './StickerMedia';
import styles from './StickerMessage.module.css';

/** A sticker in a chat. A press shows its pack, so that the user can answer with another sticker. */
export function StickerMessage({ msg }: { msg: Message }) {
  const rawUrl = msg.mediaUrl ?? msg.attachments?.[0]?.url ?? '';
  // A sticker from an unknown pack is treated like any other picture, and gets no copy among the packs.
  const [isKnown] = useState(() => rawUrl !== '' && isKnownSticker(rawUrl));
  const copy = useCachedStickerUrl(isKnown ? rawUrl : '');
  const { isBusy, openPack } = useStickerPack(msg, rawUrl);

  const handleClick = (event: MouseEvent) => {
    event.stopPropagation();
    void openPack();
  };
  return (
    <button
      type="button"
      title="Открыть стикеры"
      aria-busy={isBusy}
      className={cn(styles.sticker, isBusy && styles.busy)}
      onClick={handleClick}
    >
      {rawUrl ? (
        <StickerPicture url={rawUrl} address={isKnown ? copy : remoteStickerUrl(rawUrl)} alt="Стикер" />
      ) : (
        <EmojiPicture emoji="😀" size={72} />
      )}
    </button>
  );
}

/** Finds the pack of a sticker once, and asks the composer to show it. */
function useStickerPack(msg: Message, rawUrl: string) {
  const [isBusy, setBusy] = useState(false);
  const found = useRef<StickerPack>(undefined);

  const openPack = async () => {
    if (isBusy) return;
    const packId = packIdOf(msg);
    const find = (packs: readonly StickerPack[]) => findPack(packs, packId, rawUrl);
    found.current ??= find([...sortStickerPacks(cachedStickerPacks() ?? []), ...customStickerPacks()]);
    if (!found.current) {
      setBusy(true);
      found.current = find(await loadAllStickerPacks());
      setBusy(false);
    }
    requestOpenStickerPack(found.current?.folderName ?? packId);
  };
  return { isBusy, openPack };
}

/** The pack with this name, or else the first pack with this sticker. */
function findPack(packs: readonly StickerPack[], packId: string | undefined, url: string): StickerPack | undefined {
  const named = packs.find(({ folderName }) => folderName === packId) ?? packs.find(({ name }) => name === packId);
  if (named) return named;
  const key = stickerUrlKey(url);
  return key ? packs.find((pack) => stickerKeysOf(pack).has(key)) : undefined;
}

const packIdOf = ({ attachments }: Message): string | undefined =>
  toText(firstOf(asRecord(attachments?.[0]?.meta), 'packId', 'pack_id', 'stickerPackId', 'sticker_pack_id'));
