import type { IconNode } from 'lucide';
import { create } from 'zustand';
import { FIRST_GLYPHS } from './icon-glyphs-first';

/** The glyphs that are there by now. */
export const useGlyphs = create<Record<string, IconNode | undefined>>(() => FIRST_GLYPHS);
