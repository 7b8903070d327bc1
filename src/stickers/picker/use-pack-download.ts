import { useMutation } from '@tanstack/react-query';
import { installStickerPack } from '../install-packs';
import type { StickerPack } from '../sticker-urls';

export type PackDownload = ReturnType<typeof usePackDownload>;

/** Downloads one pack at a time. The download continues when the user opens another pack. */
export function usePackDownload() {
  const { mutate, isPending, variables, error } = useMutation({
    mutationFn: async (pack: StickerPack) => {
      if ((await installStickerPack(pack)) !== 'unavailable') return;
      throw new Error('Стикерпак временно недоступен. Попробуйте ещё раз позже.');
    },
  });
  return { start: mutate, isRunning: isPending, packId: variables?.folderName, error };
}
