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

/** The browser's dialog for choosing one picture. The caller provides the button that opens it. */
export function PictureInput({ ref, label, accept = 'image/*', onPick }: PictureInputProps) {
  const input = useRef<HTMLInputElement>(null);
  useImperativeHandle(ref, () => ({ open: () => input.current?.click() }), []);

  const handleChange = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const file = target.files?.[0];
    // Allows the user to choose the same file again.
    target.value = '';
    if (file) onPick(file);
  };
  return <input ref={input} type="file" accept={accept} hidden aria-label={label} onChange={handleChange} />;
}
