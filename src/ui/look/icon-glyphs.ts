import type { IconNode } from 'lucide';
import { create } from 'zustand';
import { FIRST_GLYPHS } from './icon-glyphs-first';

/** The icons that have loaded so far. */
export const useGlyphs = create<Record<string, IconNode | undefined>>(() => FIRST_GLYPHS);
