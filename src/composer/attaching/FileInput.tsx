import { type ChangeEvent, type Ref, useImperativeHandle, useRef } from 'react';
import type { PickedAttachment } from '../../upload/pick-attachments';
import { describeFile } from './pending-attachments';

export interface FileInputHandle {
  open: () => void;
}

interface FileInputProps {
  ref: Ref<FileInputHandle>;
  accept?: string;
  onFiles: (files: readonly PickedAttachment[]) => void;
}

/** The browser's own way to choose files; nothing of it is seen. */
export function FileInput({ ref, accept, onFiles }: FileInputProps) {
  const input = useRef<HTMLInputElement>(null);
  useImperativeHandle(ref, () => ({ open: () => input.current?.click() }), []);

  const handleChange = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const files = [...(target.files ?? [])].map(describeFile);
    // The same files can be chosen again.
    target.value = '';
    if (files.length > 0) onFiles(files);
  };
  return <input ref={input} type="file" multiple hidden accept={accept} onChange={handleChange} />;
}
