import { Card } from '../ui/controls/Card';
import { LinkRow } from '../ui/controls/Rows';
import { confirmAction } from '../ui/layers/confirm-action';
import { customPackToStickerPack, useCustomStickersStore } from './custom-packs';
import { setPackInstalled, useInstalledStickerPacks } from './installed-packs';
import { StickerPackRow } from './StickerPackRow';
import type { StickerActions } from './use-sticker-actions';
import { useStickerCatalog } from './use-sticker-catalog';

/** All sticker packs, which the user can install or remove. */
export function StickerPacksCard({ busy, install }: StickerActions) {
  const { packs } = useStickerCatalog();
  const own = useCustomStickersStore((state) => state.packs);
  const installed = useInstalledStickerPacks();
  const missing = packs.filter(({ folderName }) => !installed.has(folderName));

  const handleRemove = async (packId: string) => {
    if (await confirmAction('Удалить набор стикеров?')) setPackInstalled(packId, false);
  };
  const handleRemoveOwn = async (packId: string) => {
    if (!(await confirmAction('Удалить ваш набор стикеров?'))) return;
    useCustomStickersStore.getState().removePack(packId);
    setPackInstalled(packId, false);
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
          onRemove={() => void handleRemove(pack.folderName)}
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
          onRemove={() => void handleRemoveOwn(pack.folderName)}
        />
      ))}
    </Card>
  );
}
