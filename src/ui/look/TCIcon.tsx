import type { IconNode } from 'lucide';
import { createElement, memo, type CSSProperties, type ReactNode, type SVGAttributes } from 'react';
import { cn } from '../cn';
import { CHAT_GLYPHS } from './icon-glyphs-chat';
import { MEDIA_GLYPHS } from './icon-glyphs-media';
import { SYSTEM_GLYPHS } from './icon-glyphs-system';
import styles from './TCIcon.module.css';

const GLYPHS = { ...SYSTEM_GLYPHS, ...CHAT_GLYPHS, ...MEDIA_GLYPHS };

export type IconName = keyof typeof GLYPHS;
export const ICON_NAMES = Object.keys(GLYPHS) as IconName[];

export interface TCIconProps extends Omit<SVGAttributes<SVGSVGElement>, 'name'> {
  name: IconName;
  /** Width and height in pixels. */
  size?: number;
  className?: string;
  style?: CSSProperties;
}

/** A glyph of the app's one icon set, in the colour of the text around it. */
export const TCIcon = Object.assign(memo(Icon), {
  /** Puts a drawing (24 by 24, outlined) under a name; it goes before the set's own glyph. */
  register(name: string, content: ReactNode): void {
    registered.set(name, content);
  },
});
export { TCIcon as TIcon };

const registered = new Map<string, ReactNode>();
const drawn = new Map<string, ReactNode>();

function Icon({ name, size = 20, className, style, ...attributes }: TCIconProps) {
  // The app's own mark looks the same everywhere: it takes no class, and nothing replaces it.
  if (name === 'chat') return frame(size || 22, glyphOf(name), { style });
  const own = registered.get(name);
  if (own !== undefined) return frame(size, own, { ...attributes, className, style, strokeWidth: 2 });
  const glyph = glyphOf(name);
  if (glyph) return frame(size, glyph, { className, style });
  return <span className={cn(styles.gap, className)} style={{ width: size, height: size }} aria-hidden="true" />;
}

function frame(size: number, content: ReactNode, { className, ...attributes }: SVGAttributes<SVGSVGElement>) {
  return (
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
      fill="none"
      stroke="currentColor"
      // Small icons need a thicker line to keep the weight of large ones.
      strokeWidth={size >= 20 ? 1.75 : 2}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
      className={cn(styles.icon, className)}
      {...attributes}
    >
      {content}
    </svg>
  );
}

/** The shapes of a glyph are made once; lists draw the same few thousands of times. */
function glyphOf(name: string): ReactNode {
  const known = drawn.get(name);
  if (known) return known;
  const glyph = (GLYPHS as Record<string, IconNode>)[name];
  const shapes = glyph?.map(([tag, attributes], index) => createElement(tag, { key: index, ...attributes }));
  if (shapes) drawn.set(name, shapes);
  return shapes;
}
