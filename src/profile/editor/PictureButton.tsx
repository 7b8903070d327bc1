import { type ChangeEvent, useRef } from 'react';
import { Btn } from '../../ui/controls/Btn';

interface PictureButtonProps {
  label: string;
  disabled: boolean;
  onPick: (file: File) => void;
}

/** Lets the user choose a picture from the device. */
export function PictureButton({ label, disabled, onPick }: PictureButtonProps) {
  const input = useRef<HTMLInputElement>(null);

  const handleChange = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const file = target.files?.[0];
    // So that choosing the same file again is a change too.
    target.value = '';
    if (file) onPick(file);
  };

  return (
    <>
      <input
        ref={input}
        type="file"
        accept="image/jpeg,image/png,image/gif,image/webp"
        hidden
        aria-label={label}
        onChange={handleChange}
      />
      <Btn size="sm" variant="soft" disabled={disabled} onClick={() => input.current?.click()}>
        {label}
      </Btn>
    </>
  );
}
