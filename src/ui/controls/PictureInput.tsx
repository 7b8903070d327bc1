import { type ChangeEvent, type Ref, useImperativeHandle, useRef } from 'react';

export interface PictureInputHandle {
  open: () => void;
}

interface PictureInputProps {
  ref: Ref<PictureInputHandle>;
  label: string;
  accept?: string;
  onPick: (file: File) => void;
}

/** The browser's own way to choose one picture; the button that opens it belongs to the caller. */
export function PictureInput({ ref, label, accept = 'image/*', onPick }: PictureInputProps) {
  const input = useRef<HTMLInputElement>(null);
  useImperativeHandle(ref, () => ({ open: () => input.current?.click() }), []);

  const handleChange = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const file = target.files?.[0];
    // So that picking the same file again is a change too.
    target.value = '';
    if (file) onPick(file);
  };
  return <input ref={input} type="file" accept={accept} hidden aria-label={label} onChange={handleChange} />;
}
