/*
 * Pairs a visible button with a PictureInput, which the button opens through its ref and which
 * passes the picked file to onPick.
 */
import { useRef } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { PictureInput, type PictureInputHandle } from '../../ui/controls/PictureInput';

/**
 * Keep in step with the formats that ProfileAppearanceForm names in its text for the user.
 */
const TYPES = 'image/jpeg,image/png,image/gif,image/webp';

interface PictureButtonProps {
  label: string;
  disabled: boolean;
  onPick: (file: File) => void;
}

/** Lets the user choose a picture from the device. */
export function PictureButton({ label, disabled, onPick }: PictureButtonProps) {
  const input = useRef<PictureInputHandle>(null);
  return (
    <>
      <PictureInput ref={input} label={label} accept={TYPES} onPick={onPick} />
      <Btn size="sm" variant="soft" disabled={disabled} onClick={() => input.current?.open()}>
        {label}
      </Btn>
    </>
  );
}
