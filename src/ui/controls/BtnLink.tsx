/*
 * Gives a link the look of `Btn` through the shared `btnClassName`; other attributes, such as
 * `href`, go straight to the anchor.
 */
import type { ComponentPropsWithRef } from 'react';
import { btnClassName, type BtnLook } from './Btn';
import { TCIcon } from '../look/TCIcon';

type BtnLinkProps = BtnLook & ComponentPropsWithRef<'a'>;

/** A link that looks like a button. */
export function BtnLink({ variant, size, icon, className, children, ...attributes }: BtnLinkProps) {
  return (
    <a {...attributes} className={btnClassName({ variant, size }, className)}>
      {icon && <TCIcon name={icon} size={18} />}
      {children}
    </a>
  );
}
