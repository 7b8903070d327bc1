import { useEffect, useRef, useState } from 'react';
import { toWebViewFileUrl } from '../../platform/phone/files';
import type { PickedAttachment } from '../../upload/pick-attachments';

export interface GalleryItem {
  id: string;
  picked: PickedAttachment;
  url: string;
}

/**
 * The pictures and videos in the attachment menu, and the chosen ones in the order of choosing. Of a folder, other files
 * are left out. What the user has picked stays: some systems do not know every format of pictures.
 */
export function useGallery() {
  const [items, setItems] = useState<readonly GalleryItem[]>([]);
  const [selectedIds, setSelectedIds] = useState<readonly string[]>([]);
  const urls = useRef<string[]>([]);

  useEffect(() => () => urls.current.forEach((url) => URL.revokeObjectURL(url)), []);

  const add = (files: readonly PickedAttachment[], { isSelected }: { isSelected: boolean }): number => {
    const added = files.filter(({ kind }) => isSelected || kind === 'photo' || kind === 'video').map(createItem);
    urls.current.push(...added.map(({ url }) => url).filter((url) => url.startsWith('blob:')));
    setItems((before) => [...before, ...added]);
    if (isSelected) setSelectedIds((before) => [...before, ...added.map(({ id }) => id)]);
    return added.length;
  };
  const toggle = (id: string) =>
    setSelectedIds((before) => (before.includes(id) ? before.filter((other) => other !== id) : [...before, id]));

  const selected = selectedIds.flatMap((id) => items.find((item) => item.id === id)?.picked ?? []);
  return { items, selectedIds, selected, add, toggle };
}

function createItem(picked: PickedAttachment): GalleryItem {
  const { file, path = '' } = picked;
  return { id: crypto.randomUUID(), picked, url: file ? URL.createObjectURL(file) : path && toWebViewFileUrl(path) };
}
