import { createElement, memo, type CSSProperties, type ReactNode, type SVGAttributes, useEffect } from 'react';
import { keepTrying } from '../../core/on-return';
import { cn } from '../cn';
import { useGlyphs } from './icon-glyphs';
import type { FIRST_GLYPHS } from './icon-glyphs-first';
import type { MORE_GLYPHS } from './icon-glyphs-more';
import styles from './TCIcon.module.css';

export type IconName = keyof typeof FIRST_GLYPHS | keyof typeof MORE_GLYPHS;

interface TCIconProps extends Omit<SVGAttributes<SVGSVGElement>, 'name'> {
  name: IconName;
  /** The width and height in pixels. */
  size?: number;
  /** What the icon says to screen readers. Without a label it is only decoration. */
  label?: string;
  className?: string;
  style?: CSSProperties;
}

/** An icon of the app's icon set, in the colour of the surrounding text. */
export const TCIcon = Object.assign(memo(Icon), {
  /** Registers a drawing (24 by 24, outlined) under a name. It replaces an icon of the set with the same name. */
  register(name: string, content: ReactNode): void {
    registered.set(name, content);
  },
});

const registered = new Map<string, ReactNode>();
const drawn = new Map<string, ReactNode>();

function Icon({ name, size = 20, label, className, style, ...attributes }: TCIconProps) {
  // The app's logo looks the same everywhere. Classes and registered drawings do not change it.
  if (name === 'chat') return frame(size || 22, glyphOf(name), { style });
  const own = registered.get(name);
  if (own !== undefined) return frame(size, own, { ...attributes, label, className, style, strokeWidth: 2 });
  const glyph = glyphOf(name);
  if (glyph) return frame(size, glyph, { label, className, style });
  return <LateIcon name={name} size={size} label={label} className={className} style={style} />;
}

/** Keeps the space of an icon until it has loaded. */
function LateIcon({ name, size = 20, label, className, style }: TCIconProps) {
  const isThere = useGlyphs((glyphs) => name in glyphs);
  useEffect(() => void keepTrying(() => import('./icon-glyphs-more')), []);
  return frame(size, isThere && glyphOf(name), { label, className, style });
}

type FrameProps = SVGAttributes<SVGSVGElement> & Pick<TCIconProps, 'label'>;

function frame(size: number, content: ReactNode, { label, className, ...attributes }: FrameProps) {
  return (
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
      fill="none"
      stroke="currentColor"
      // Small icons need a thicker line to look as strong as large ones.
      strokeWidth={size >= 20 ? 1.75 : 2}
      strokeLinecap="round"
      strokeLinejoin="round"
      {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
      className={cn(styles.icon, className)}
      {...attributes}
    >
      {content}
    </svg>
  );
}

/** Creates the shapes of an icon only once, because lists show the same icons thousands of times. */
function glyphOf(name: string): ReactNode {
  const known = drawn.get(name);
  if (known) return known;
  const glyph = useGlyphs.getState()[name];
  const shapes = glyph?.map(([tag, attributes], index) => createElement(tag, { key: index, ...attributes }));
  if (shapes) drawn.set(name, shapes);
  return shapes;
}
