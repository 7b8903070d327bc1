/*
 * Returns a pick function and the hidden side of it, the inputs, which the caller has to render:
 * without them, pick does nothing in a browser. Each route attaches with asFile, so pictures are
 * sent as files too.
 */
import { useRef } from 'react';
import { isNativeApp } from '../../platform/app-kind';
import { type PickKind, pickNativeAttachments } from '../../upload/pick-attachments';
import type { ComposerTools } from '../attachments';
import { FileInput, type FileInputHandle } from './FileInput';

/** Lets the user choose files that are sent unchanged, with the phone's picker or the browser's dialog. */
export function useFileSources({ attach, fail }: ComposerTools) {
  const media = useRef<FileInputHandle>(null);
  const any = useRef<FileInputHandle>(null);

  const nativePick = async (kinds: readonly PickKind[]) => {
    try {
      const files = await pickNativeAttachments(kinds);
      // An empty choice must not reach attach, which would also close the screen.
      if (files.length > 0) attach(files, { asFile: true });
    } catch (error) {
      fail(error, 'Не удалось открыть системный выбор файлов');
    }
  };
  const pick = (kinds: readonly PickKind[]) => {
    // In a browser, ['image', 'video'] opens the filtered input and ['any'] the unfiltered one.
    if (isNativeApp()) void nativePick(kinds);
    else (kinds.includes('any') ? any : media).current?.open();
  };

  const inputs = (
    <>
      <FileInput ref={media} accept="image/*,video/*" onFiles={(files) => attach(files, { asFile: true })} />
      <FileInput ref={any} onFiles={(files) => attach(files, { asFile: true })} />
    </>
  );
  return { pick, inputs };
}
