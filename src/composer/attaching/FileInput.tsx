/*
 * Wraps a hidden file input so that a parent can open it through a ref and receives the chosen
 * files already described as attachments.
 */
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

/** An invisible file input, which opens the browser's own dialog. */
export function FileInput({ ref, accept, onFiles }: FileInputProps) {
  const input = useRef<HTMLInputElement>(null);
  // The parent gets only `open`, not the element itself.
  useImperativeHandle(ref, () => ({ open: () => input.current?.click() }), []);

  const handleChange = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // Copied into an array first, because clearing the value below also empties the input's own
    // list.
    const files = [...(target.files ?? [])].map(describeFile);
    // Lets the user choose the same files again.
    target.value = '';
    if (files.length > 0) onFiles(files);
  };
  return <input ref={input} type="file" multiple hidden accept={accept} onChange={handleChange} />;
}
