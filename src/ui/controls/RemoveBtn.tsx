import type { ComponentPropsWithRef } from 'react';
import { TCIcon } from '../look/TCIcon';
import { shielded } from '../second-press';

/** The small cross that takes an item out of a row. The next item moves to its place. */
export const RemoveBtn = ({ onClick, ...attributes }: Omit<ComponentPropsWithRef<'button'>, 'type'>) => (
  <button {...attributes} type="button" onClick={shielded(onClick)}>
    <TCIcon name="close" size={14} />
  </button>
);
