/*
 * Lists the packs of the catalog and then the user's own, with one row to install whatever is
 * missing. Installing goes through the actions passed in, whose busy state locks the buttons of
 * every row. Removing is handled here, after a confirmation. Which packs are installed is a
 * separate set of folder names, so a pack can be listed without being installed.
 */
import { Card } from '../ui/controls/Card';
import { LinkRow } from '../ui/controls/Rows';
import { confirmAbout } from '../ui/layers/confirm-action';
import { customPackToStickerPack, useCustomStickersStore } from './custom-packs';
import { setPackInstalled, useInstalledStickerPacks } from './installed-packs';
import type { StickerPack } from './sticker-urls';
import { StickerPackRow } from './StickerPackRow';
import type { StickerActions } from './use-sticker-actions';
import { useStickerCatalog } from './use-sticker-catalog';

/** All sticker packs, which the user can install or remove. */
export function StickerPacksCard({ busy, install }: StickerActions) {
  const { packs } = useStickerCatalog();
  // Selects the stored array itself and converts it while rendering. A selector that built a new
  // array each time would look like a change on every check.
  const own = useCustomStickersStore((state) => state.packs);
  const installed = useInstalledStickerPacks();
  // Covers the catalog only, so the user's own packs are neither counted nor installed by the
  // first row. With 10 packs and 3 missing, its note says 7 из 10.
  const missing = packs.filter(({ folderName }) => !installed.has(folderName));

  // A catalog pack only loses its installed mark. Its row stays and offers the download again.
  const handleRemove = async ({ name, folderName }: StickerPack) => {
    if (await confirmAbout(name, 'Удалить набор стикеров?')) setPackInstalled(folderName, false);
  };
  const handleRemoveOwn = async ({ name, folderName }: StickerPack) => {
    // Declining leaves both the pack and its mark as they are.
    if (!(await confirmAbout(name, 'Удалить ваш набор стикеров?'))) return;
    useCustomStickersStore.getState().removePack(folderName);
    // The mark is kept apart from the pack, so deleting the pack alone would leave its folder name
    // among the installed ones.
    setPackInstalled(folderName, false);
  };
  return (
    <Card>
      <LinkRow
        icon="download"
        title="Скачать все стикеры"
        note={`Установлено ${packs.length - missing.length} из ${packs.length} наборов`}
        disabled={busy !== null || missing.length === 0}
        onClick={() => install(missing)}
      />
      {packs.map((pack) => (
        <StickerPackRow
          key={pack.folderName}
          pack={pack}
          isInstalled={installed.has(pack.folderName)}
          isBusy={busy !== null}
          onInstall={() => install([pack])}
          onRemove={() => void handleRemove(pack)}
        />
      ))}
      {own.map(customPackToStickerPack).map((pack) => (
        <StickerPackRow
          key={pack.folderName}
          isOwn
          pack={pack}
          isInstalled={installed.has(pack.folderName)}
          isBusy={busy !== null}
          onInstall={() => install([pack])}
          onRemove={() => void handleRemoveOwn(pack)}
        />
      ))}
    </Card>
  );
}
