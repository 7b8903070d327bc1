/*
 * Offers a pack for download with up to three sample stickers. The progress comes from the
 * download object of the caller, and pressing the button passes the pack to its start function.
 */
import { Btn } from '../../ui/controls/Btn';
import { type StickerPack, stickersOf } from '../sticker-urls';
import { StickerMedia } from '../StickerMedia';
import styles from './StickerPanel.module.css';
import type { PackDownload } from './use-pack-download';

/** A pack that is not on this device: its first stickers, and a button to download all. */
export function PackOffer({ pack, download }: { pack: StickerPack; download: PackDownload }) {
  const { start, isRunning, packId, error } = download;
  // The download object describes one pack at a time. The comparison keeps the error and the
  // progress text of another pack out of this offer, though the button stays disabled while any
  // download runs.
  const isThisOne = packId === pack.folderName;
  return (
    <div className={styles.offer}>
      {isThisOne && error && <p role="alert">{error.message || 'Не удалось скачать набор'}</p>}
      <div role="group" aria-label="Первые стикеры набора" className={styles.samples}>
        {stickersOf(pack)
          .slice(0, 3)
          .map(({ url }) => (
            <span key={url}>
              <StickerMedia url={url} />
            </span>
          ))}
      </div>
      <b>{pack.name}</b>
      <Btn size="sm" disabled={isRunning} onClick={() => start(pack)}>
        {isRunning && isThisOne ? 'Скачивание…' : 'Скачать'}
      </Btn>
    </div>
  );
}
