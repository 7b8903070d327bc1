import { useRef, useState } from 'react';
import { isNativeApp } from '../../platform/app-kind';
import {
  canPickGalleryDirectory,
  type PickedAttachment,
  pickGalleryDirectory,
  pickNativeAttachments,
} from '../../upload/pick-attachments';
import { useIsShown } from '../../ui/hooks/use-is-shown';
import { FileInput, type FileInputHandle } from './FileInput';

type Add = (files: readonly PickedAttachment[], options: { isSelected: boolean }) => number;

/**
 * Fills the gallery from the phone's picker, from a folder, or from the browser's file dialog where folders cannot be
 * opened. Files that the user has picked one by one are chosen at once. From a folder, the user still has to choose.
 */
export function useGalleryPicker(add: Add) {
  const [error, setError] = useState('');
  const input = useRef<FileInputHandle>(null);
  const isPicking = useRef(false);
  const isOpen = useIsShown();

  const pick = async () => {
    if (isNativeApp()) {
      const files = await pickNativeAttachments(['image', 'video']);
      if (isOpen.current) add(files, { isSelected: true });
      return;
    }
    const found = await pickGalleryDirectory();
    if (!isOpen.current) return;
    if (add(found, { isSelected: false }) === 0) {
      setError('В выбранной папке нет фото и видео. Выберите другую папку.');
    }
  };

  const openGalleryPicker = async () => {
    if (isPicking.current) return;
    setError('');
    if (!isNativeApp() && !canPickGalleryDirectory()) {
      input.current?.open();
      return;
    }
    isPicking.current = true;
    try {
      await pick();
    } catch (failure) {
      const isClosed = (failure as Error | null)?.name === 'AbortError';
      if (!isClosed) setError('Не удалось открыть галерею. Попробуйте ещё раз или выберите файл.');
    } finally {
      isPicking.current = false;
    }
  };

  return {
    error,
    clearError: () => setError(''),
    openGalleryPicker,
    input: (
      <FileInput ref={input} accept="image/*,video/*" onFiles={(files) => void add(files, { isSelected: true })} />
    ),
  };
}
