/*
 * Draws one sticker pack as a row with its picture, size, state and buttons. It keeps no state:
 * the parent says whether the pack is installed and whether work is going on, and receives the
 * presses. Whether the pack is the user's own and whether it is installed are independent, and
 * together they decide which parts appear.
 */
import { pluralRu } from '../core/text/plural';
import { IconBtn } from '../ui/controls/IconBtn';
import { Row } from '../ui/controls/Rows';
import { IconTile } from '../ui/look/IconTile';
import { packPictureUrl, type StickerPack, stickersOf } from './sticker-urls';
import { StickerMedia } from './StickerMedia';
import styles from './StickersPage.module.css';

interface StickerPackRowProps {
  pack: StickerPack;
  /** Whether the user has made this pack. Then it can also be deleted. */
  isOwn?: boolean;
  isInstalled: boolean;
  /**
   * Disables both buttons of the row.
   */
  isBusy: boolean;
  onInstall: () => void;
  onRemove: () => void;
}

/** A pack of the catalog or of the user, with some of its stickers. */
export function StickerPackRow({ pack, isOwn, isInstalled, isBusy, onInstall, onRemove }: StickerPackRowProps) {
  const { name, stickers } = pack;
  // The Russian noun follows the number: 1 стикер, 2 стикера, 5 стикеров.
  const count = `${stickers.length} ${pluralRu(stickers.length, 'стикер', 'стикера', 'стикеров')}`;
  // Shown only for packs of the catalog, because the user's own packs are always labelled "ваш
  // набор".
  const state = isInstalled ? 'добавлен' : 'не добавлен';
  // An installed pack has only the bin, and a catalog pack that is not installed has only the
  // download. The user's own pack that is not installed has both, and leaves out the samples.
  return (
    <Row
      icon={isInstalled ? <Sample url={packPictureUrl(pack)} /> : <IconTile icon="sticker" tone="neutral" />}
      title={name}
      note={`${count} · ${isOwn ? 'ваш набор' : state}`}
    >
      <span className={styles.side}>
        {(!isOwn || isInstalled) && (
          <span role="group" aria-label="Примеры стикеров" className={styles.samples}>
            {stickersOf(pack)
              .slice(0, 3)
              .map(({ url }) => (
                <Sample key={url} url={url} />
              ))}
          </span>
        )}
        {!isInstalled && (
          <IconBtn
            icon="download"
            title={`Скачать ${name}`}
            className={styles.get}
            disabled={isBusy}
            onClick={onInstall}
          />
        )}
        {(isInstalled || isOwn) && (
          <IconBtn
            icon="trash"
            title={`Удалить ${name}`}
            className={styles.remove}
            disabled={isBusy}
            onClick={onRemove}
          />
        )}
      </span>
    </Row>
  );
}

/**
 * Serves as the picture of an installed pack and as each of up to three samples. The sticker fills
 * its frame, so this element's style sets the size.
 */
const Sample = ({ url }: { url: string }) => (
  <span className={styles.sample}>
    <StickerMedia url={url} />
  </span>
);
